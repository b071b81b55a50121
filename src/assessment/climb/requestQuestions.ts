import { CorpusLevelFetchAmounts } from '@/assessment/climb/levels'
import { createTestQuestionView, type TestQuestionView } from '@/assessment/climb/TestQuestionView'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { shortUuid } from '@/core/utilities/identifiers'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const RETRY_PAUSE = 10_000

/** With fewer questions than a level needs nobody could pass it, so these count as none. */
export async function requestQuestions(corpusLevel: number): Promise<TestQuestionView[] | undefined> {
  const amount = CorpusLevelFetchAmounts[corpusLevel] ?? 0
  const records = await VocabularyAssessmentService.getBncTestsByLevel(corpusLevel, amount)
  return records?.length === amount ? records.map(createTestQuestionView) : undefined
}

/** Until the network is back, but not for long. */
const waitForNetwork = (): Promise<void> =>
  new Promise((resolve) => {
    const id = `assessment-${shortUuid()}`
    const end = (): void => {
      clearTimeout(timer)
      OnlineStatusMonitor.unregister(id)
      resolve()
    }
    const timer = setTimeout(end, RETRY_PAUSE)
    OnlineStatusMonitor.register({ id, notifyFn: (isOnline) => isOnline && end() })
  })

/** Asks until the questions are there or nobody wants them any more. */
export async function awaitQuestions(
  corpusLevel: number,
  isWanted: () => boolean,
  onFirstFailure: () => void,
): Promise<TestQuestionView[] | undefined> {
  let questions = await requestQuestions(corpusLevel)
  if (!questions && isWanted()) onFirstFailure()
  while (!questions && isWanted()) {
    await waitForNetwork()
    if (isWanted()) questions = await requestQuestions(corpusLevel)
  }
  return isWanted() ? questions : undefined
}
