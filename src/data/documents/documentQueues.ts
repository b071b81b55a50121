import { PromiseUtils } from '@/core/utilities/PromiseUtils'

const LONGEST_TURN = 5000

const turns = new Map<string, Promise<unknown>>()

/** Whoever changes a document waits for those who asked before; a task must not ask for the same one again. */
export function runInQueue<T>(document: string, task: () => Promise<T>): Promise<T> {
  const turn = (turns.get(document) ?? Promise.resolve()).then(task)
  const ended = turn.then(
    () => undefined,
    () => undefined,
  )
  turns.set(document, ended)
  void ended.then(() => {
    if (turns.get(document) === ended) turns.delete(document)
  })
  return turn
}

async function endOfTurns(): Promise<void> {
  while (turns.size) await Promise.all(turns.values())
}

/** When no change is under way any more; one that waits for a server holds nobody up for long. */
export const waitForQueues = (): Promise<void> =>
  Promise.race([endOfTurns(), PromiseUtils.wait(LONGEST_TURN)])
