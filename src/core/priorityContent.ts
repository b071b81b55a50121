import { PromiseUtils } from '@/core/utilities/PromiseUtils'

const MAX_WAIT_MS = 10_000
const MAX_WAIT_FOR_OPTIONAL_MS = 3000

const pendingContent = new Set<Promise<unknown>>()
/** Resolved when nothing should wait for optional content any longer. */
let optionalSkipped = PromiseUtils.createDeferred()

/** Waits repeatedly, because loaded content can add more: after the text, for example, its audio is loaded. */
async function waitForPendingContent(): Promise<void> {
  while (pendingContent.size) await Promise.all(pendingContent)
}

/**
 * The content for which the user has opened the page. Until it is loaded, less urgent requests wait, so that they don't
 * slow it down.
 */
export const priorityContent = {
  add(content: Promise<unknown>): void {
    const ended = content.catch(() => undefined).finally(() => pendingContent.delete(ended))
    pendingContent.add(ended)
  },
  /**
   * Adds content that the page can do without, such as audio. Less urgent requests wait for it only three seconds. This
   * time starts here and not in `whenLoaded`, because a download calls `whenLoaded` for each of its files.
   */
  addOptional(content: Promise<unknown>): void {
    priorityContent.add(
      Promise.race([content, optionalSkipped.promise, PromiseUtils.wait(MAX_WAIT_FOR_OPTIONAL_MS)]),
    )
  },
  /** Ends the waiting for optional content, because the user has started something that would wait for it. */
  skipOptional(): void {
    optionalSkipped.resolve()
    optionalSkipped = PromiseUtils.createDeferred()
  },
  /** Resolves when all priority content is loaded, or after ten seconds. */
  async whenLoaded(): Promise<void> {
    await Promise.race([waitForPendingContent(), PromiseUtils.wait(MAX_WAIT_MS)])
  },
}
