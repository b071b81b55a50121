import { awaitedContent } from '@/core/awaitedContent'

/** Resolves when the page has shown what it was asked for and has nothing to do. */
export async function whenIdle(): Promise<void> {
  await awaitedContent.hasCome()
  await new Promise<void>((resolve) => {
    // Not every browser tells.
    if ('requestIdleCallback' in window) requestIdleCallback(() => resolve(), { timeout: 2000 })
    else setTimeout(resolve, 200)
  })
}
