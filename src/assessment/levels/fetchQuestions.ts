import { CorpusLevelFetchAmounts } from '@/assessment/levels/levelTables'
import { createTestQuestionView, type TestQuestionView } from '@/assessment/levels/TestQuestionView'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { waitUntilOnline } from '@/platform/waitUntilOnline'

const RETRY_PAUSE = 10_000

/** With fewer questions than a level needs nobody could pass it, so these count as none. */
export async function fetchQuestions(corpusLevel: number): Promise<TestQuestionView[] | undefined> {
  const amount = CorpusLevelFetchAmounts[corpusLevel] ?? 0
  const records = await VocabularyAssessmentService.getBncTestsByLevel(corpusLevel, amount)
  return records?.length === amount ? records.map(createTestQuestionView) : undefined
}

/** Asks until the questions are there or nobody wants them any more. */
export async function fetchQuestionsWithRetries(
  corpusLevel: number,
  isWanted: () => boolean,
  onFirstFailure: () => void,
): Promise<TestQuestionView[] | undefined> {
  // One request that was lost on its way is no lost network.
  let questions = (await fetchQuestions(corpusLevel)) ?? (await fetchQuestions(corpusLevel))
  if (!questions && isWanted()) onFirstFailure()
  while (!questions && isWanted()) {
    await waitUntilOnline(RETRY_PAUSE)
    if (isWanted()) questions = await fetchQuestions(corpusLevel)
  }
  return isWanted() ? questions : undefined
}
