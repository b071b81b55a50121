import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** In ms. What never comes holds up nothing else for longer. */
const PATIENCE = 10_000

const awaited = new Set<Promise<unknown>>()

/** What the reader looks at the page for: until it is there, nothing that can wait takes the line from it. */
export const awaitedContent = {
  add(content: Promise<unknown>): void {
    const ended = content.catch(() => undefined).finally(() => awaited.delete(ended))
    awaited.add(ended)
  },
  async hasCome(): Promise<void> {
    await Promise.race([Promise.all(awaited), PromiseUtils.wait(PATIENCE)])
  },
}
