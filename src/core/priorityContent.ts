import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** In ms. What never comes holds up nothing else for longer. */
const PATIENCE = 10_000
const SHORT_PATIENCE = 3000

const awaited = new Set<Promise<unknown>>()
/** Resolved by the next who asks for what would wait. */
let demand = PromiseUtils.createDeferred()

/** What comes may ask for more: the text for its voice. */
async function settle(): Promise<void> {
  while (awaited.size) await Promise.all(awaited)
}

/** What the reader looks at the page for: until it is there, nothing that can wait takes the line from it. */
export const priorityContent = {
  add(content: Promise<unknown>): void {
    const ended = content.catch(() => undefined).finally(() => awaited.delete(ended))
    awaited.add(ended)
  },
  /** What the page can do without. The limit lies here, as each file of a download waits anew. */
  addOptional(content: Promise<unknown>): void {
    priorityContent.add(Promise.race([content, demand.promise, PromiseUtils.wait(SHORT_PATIENCE)]))
  },
  /** Somebody asks for what waits: it comes before what the page can do without. */
  skipOptional(): void {
    demand.resolve()
    demand = PromiseUtils.createDeferred()
  },
  async whenLoaded(): Promise<void> {
    await Promise.race([settle(), PromiseUtils.wait(PATIENCE)])
  },
}
