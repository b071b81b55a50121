import { isEqual, isPlainObject, omit } from 'es-toolkit'
import type { UnsavedResult } from '@/assessment/results/AssessmentResult'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { getLogger } from '@/core/logging/Logger'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { createQueue } from '@/core/utilities/createQueue'
import { runWithLock } from '@/platform/runWithLock'

/** A result that is kept on the device until the server has saved it. */
interface WaitingResult {
  userId: string
  result: UnsavedResult
  /** True from the first attempt to send the result. The server may have saved it even if no response arrived. */
  wasSent?: boolean
}

/**
 * The key in local storage. A sign-out does not delete it, because otherwise the user would have to take the assessment
 * again.
 */
export const WAITING_RESULTS_KEY = 'waitingAssessmentResults'

const logger = getLogger('VocabularyAssessmentStore')
const runInTurn = createQueue()
/** The waiting results if local storage is full, otherwise undefined. */
let resultsInMemory: WaitingResult[] | undefined

const isWaitingResult = (entry: unknown): entry is WaitingResult =>
  isPlainObject(entry) && typeof entry.userId === 'string' && isPlainObject(entry.result)

/** Reads the results from local storage each time, because other tabs can add and remove some. */
function getWaitingResults(): WaitingResult[] {
  if (resultsInMemory) return resultsInMemory
  const stored = LocalStorageJson.get<unknown>(WAITING_RESULTS_KEY)
  return Array.isArray(stored) ? stored.filter(isWaitingResult) : []
}

function storeWaitingResults(results: WaitingResult[]): void {
  try {
    LocalStorageJson.set(WAITING_RESULTS_KEY, results)
    resultsInMemory = undefined
  } catch (error) {
    resultsInMemory = results
    logger.warn(`The result could not be stored and will be lost if the page is closed: ${error}`)
  }
}

/** Replaces a result. Does nothing if another tab has removed it. */
function replaceWaitingResult(result: WaitingResult, replacements: WaitingResult[]): void {
  const waiting = getWaitingResults()
  const index = waiting.findIndex((other) => isEqual(other, result))
  if (index >= 0) storeWaitingResults(waiting.toSpliced(index, 1, ...replacements))
}

const removeWaitingResult = (result: WaitingResult): void => replaceWaitingResult(result, [])

/** Sends a result, unless an earlier attempt has reached the server. Returns whether the server has it now. */
async function sendResult({ result, wasSent }: WaitingResult, isSameUser: () => boolean): Promise<boolean> {
  if (wasSent) {
    const latest = await VocabularyAssessmentService.getLatestUserResult()
    if (!latest || !isSameUser()) return false
    if (isEqual(omit(latest, ['passedAt']), result)) return true
  }
  return VocabularyAssessmentService.saveAssessmentResult(result)
}

export const addWaitingResult = (userId: string, result: UnsavedResult): void =>
  storeWaitingResults([...getWaitingResults(), { userId, result }])

/**
 * Sends the waiting results of the current user, the oldest first. Returns false if one of them could not be sent.
 * `onSent` is called if at least one result has been sent and none is left.
 */
export function sendWaitingResults(
  getUserId: () => string,
  onSent: (sent: UnsavedResult[]) => Promise<void>,
): Promise<boolean> {
  const userId = getUserId()
  // The server saves a result for the user who is signed in, so it must not arrive after another user has signed in.
  const isSameUser = (): boolean => getUserId() === userId
  const findNextResult = (): WaitingResult | undefined =>
    isSameUser() ? getWaitingResults().find((result) => result.userId === userId) : undefined

  return runInTurn(async () => {
    const sent: UnsavedResult[] = []
    const sendAll = async (): Promise<boolean> => {
      for (let next = findNextResult(); next; next = findNextResult()) {
        // Marked before it is sent, because the page can be closed before the response arrives.
        const marked = { ...next, wasSent: true }
        replaceWaitingResult(next, [marked])
        if (!(await sendResult(next, isSameUser))) return false
        removeWaitingResult(marked)
        sent.push(next.result)
      }
      return true
    }
    if (findNextResult()) {
      // The lock prevents two tabs from sending the same result.
      const areAllSent = await runWithLock(WAITING_RESULTS_KEY, sendAll)
      if (!areAllSent) return false
    }
    if (sent.length) await onSent(sent)
    return true
  })
}
