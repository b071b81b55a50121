import { CorpusLevelFetchAmounts } from '@/assessment/levels/levelTables'
import { createTestQuestionView, type TestQuestionView } from '@/assessment/levels/TestQuestionView'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { waitUntilOnline } from '@/platform/waitUntilOnline'

const RETRY_DELAY_MS = 10_000

/**
 * Fetches the questions of a corpus level. Returns undefined if the request fails, or if the server sends fewer
 * questions than requested, because with fewer questions, users could not pass the book level.
 */
export async function fetchQuestions(corpusLevel: number): Promise<TestQuestionView[] | undefined> {
  const amount = CorpusLevelFetchAmounts[corpusLevel] ?? 0
  const records = await VocabularyAssessmentService.getBncTestsByLevel(corpusLevel, amount)
  return records?.length === amount ? records.map(createTestQuestionView) : undefined
}

/**
 * Fetches the questions of a corpus level, and repeats the request until it succeeds. Returns undefined if the
 * questions are no longer wanted. `onFailure` is called once, after two failed requests.
 */
export async function fetchQuestionsWithRetries(
  corpusLevel: number,
  isStillWanted: () => boolean,
  onFailure: () => void,
): Promise<TestQuestionView[] | undefined> {
  // A single failed request does not mean that the connection is lost, so it is repeated before `onFailure` is called.
  let questions = (await fetchQuestions(corpusLevel)) ?? (await fetchQuestions(corpusLevel))
  if (!questions && isStillWanted()) onFailure()
  while (!questions && isStillWanted()) {
    await waitUntilOnline(RETRY_DELAY_MS)
    if (isStillWanted()) questions = await fetchQuestions(corpusLevel)
  }
  return isStillWanted() ? questions : undefined
}
