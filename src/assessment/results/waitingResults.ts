import { isEqual, omit } from 'es-toolkit'
import type { FoundLevel } from '@/assessment/results/AssessmentResult'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { getLogger } from '@/core/logging/Logger'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { createQueue } from '@/core/utilities/createQueue'

interface WaitingResult {
  userId: string
  result: FoundLevel
  /** The server may have it although its answer never came. */
  wasSent?: boolean
}

/** Stays on the device past a sign-out: nobody finishes a level twice. */
export const WAITING_RESULTS = 'waitingAssessmentResults'

const logger = getLogger('VocabularyAssessmentStore')
const inTurn = createQueue()
let waiting: WaitingResult[] | undefined

const getWaiting = (): WaitingResult[] => (waiting ??= LocalStorageJson.get(WAITING_RESULTS) ?? [])

function keep(results: WaitingResult[]): void {
  waiting = results
  try {
    LocalStorageJson.set(WAITING_RESULTS, results)
  } catch (error) {
    logger.warn(`A result waits in memory only: ${error}`)
  }
}

async function isTaken(waitingResult: WaitingResult): Promise<boolean> {
  const { result, wasSent } = waitingResult
  if (wasSent) {
    const latest = await VocabularyAssessmentService.getLatestUserResult()
    if (!latest) return false
    if (isEqual(omit(latest, ['passedAt']), result)) return true
  }
  waitingResult.wasSent = true
  keep(getWaiting())
  return VocabularyAssessmentService.saveAssessmentResult(result)
}

export const addWaitingResult = (userId: string, result: FoundLevel): void =>
  keep([...getWaiting(), { userId, result }])

/**
 * Sends what the server does not have yet, oldest first.
 * `afterwards` runs once when there was something to send and all of it has arrived.
 */
export const sendWaitingResults = (
  userId: string,
  afterwards: (sent: FoundLevel[]) => Promise<void>,
): Promise<boolean> =>
  inTurn(async () => {
    const sent: FoundLevel[] = []
    const findNext = () => getWaiting().find((result) => result.userId === userId)
    for (let next = findNext(); next; next = findNext()) {
      if (!(await isTaken(next))) return false
      keep(getWaiting().filter((other) => other !== next))
      sent.push(next.result)
    }
    if (sent.length) await afterwards(sent)
    return true
  })
