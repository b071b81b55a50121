import { isEqual, isPlainObject, omit } from 'es-toolkit'
import type { UnsavedResult } from '@/assessment/results/AssessmentResult'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { getLogger } from '@/core/logging/Logger'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { createQueue } from '@/core/utilities/createQueue'
import { runWithLock } from '@/platform/runWithLock'

interface WaitingResult {
  userId: string
  result: UnsavedResult
  /** The server may have it although its answer never came. */
  wasSent?: boolean
}

/** Stays on the device past a sign-out: nobody finishes a level twice. */
export const WAITING_RESULTS_KEY = 'waitingAssessmentResults'

const logger = getLogger('VocabularyAssessmentStore')
const inTurn = createQueue()
/** Where the device has no room. */
let inMemory: WaitingResult[] | undefined

const isWaitingResult = (entry: unknown): entry is WaitingResult =>
  isPlainObject(entry) && typeof entry.userId === 'string' && isPlainObject(entry.result)

/** Other tabs add to them and send them too. */
function getWaiting(): WaitingResult[] {
  if (inMemory) return inMemory
  const stored = LocalStorageJson.get<unknown>(WAITING_RESULTS_KEY)
  return Array.isArray(stored) ? stored.filter(isWaitingResult) : []
}

function keep(results: WaitingResult[]): void {
  try {
    LocalStorageJson.set(WAITING_RESULTS_KEY, results)
    inMemory = undefined
  } catch (error) {
    inMemory = results
    logger.warn(`A result waits in memory only: ${error}`)
  }
}

function replace(result: WaitingResult, ...others: WaitingResult[]): void {
  const waiting = getWaiting()
  const place = waiting.findIndex((other) => isEqual(other, result))
  if (place >= 0) keep(waiting.toSpliced(place, 1, ...others))
}

async function isTaken({ result, wasSent }: WaitingResult): Promise<boolean> {
  if (wasSent) {
    const latest = await VocabularyAssessmentService.getLatestUserResult()
    if (!latest) return false
    if (isEqual(omit(latest, ['passedAt']), result)) return true
  }
  return VocabularyAssessmentService.saveAssessmentResult(result)
}

export const addWaitingResult = (userId: string, result: UnsavedResult): void =>
  keep([...getWaiting(), { userId, result }])

/**
 * Sends what the server does not have yet, oldest first.
 * `afterwards` runs once when there was something to send and all of it has arrived.
 */
export const sendWaitingResults = (
  userId: string,
  afterwards: (sent: UnsavedResult[]) => Promise<void>,
): Promise<boolean> =>
  inTurn(async () => {
    const sent: UnsavedResult[] = []
    const findNext = () => getWaiting().find((result) => result.userId === userId)
    const sendAll = async (): Promise<boolean> => {
      for (let next = findNext(); next; next = findNext()) {
        const marked = { ...next, wasSent: true }
        replace(next, marked)
        if (!(await isTaken(next))) return false
        replace(marked)
        sent.push(next.result)
      }
      return true
    }
    if (findNext() && !(await runWithLock(WAITING_RESULTS_KEY, sendAll))) return false
    if (sent.length) await afterwards(sent)
    return true
  })
