import { maxBy, range } from 'es-toolkit'
import { expect, test } from 'vitest'
import {
  addAnswer,
  calculateBookLevel,
  createProgress,
  getNextCorpusLevel,
  isAssessmentOver,
} from '../../../src/assessment/levels/AssessmentProgress'
import { CorpusLevelFetchAmounts } from '../../../src/assessment/levels/levelTables'
import { createRandom } from '../../library/createRandom'
import { LibraryTexts, type VocabularyQuestion } from '../files/LibraryTexts'
import { createGuest } from '../sessions/createSession'
import type { Account } from '../state/SampleState'
import { pickVocabularyQuestions } from './pickVocabularyQuestions'

/** Whether a simulated user chooses the correct answer. */
type IsAnswerCorrect = (question: Omit<VocabularyQuestion, 'level'>, bookLevel: number) => boolean

/** Takes an assessment. Returns the level that it has found, and the words of its questions. */
function takeAssessment(
  account: Account,
  isAnswerCorrect: IsAnswerCorrect,
): { level: number; words: string[] } {
  let progress = createProgress()
  const words = []
  while (!isAssessmentOver(progress)) {
    const amount = CorpusLevelFetchAmounts[progress.corpusLevel]!
    for (const question of pickVocabularyQuestions(account, progress.corpusLevel, amount) ?? []) {
      words.push(question.id)
      progress = addAnswer(progress, isAnswerCorrect(question, progress.bookLevel))
      if (progress.outcome) break
    }
    if (!isAssessmentOver(progress)) {
      progress = { ...progress, corpusLevel: getNextCorpusLevel(progress) }
    }
  }
  return { level: Math.floor(calculateBookLevel(progress)), words }
}

test('the assessment finds the level of at least 90 % of the users, with a tolerance of one level', () => {
  const random = createRandom(7)
  for (const level of range(1, 13)) {
    const isAnswerCorrect: IsAnswerCorrect = (_question, bookLevel) => {
      const knownShare = bookLevel < level ? 0.95 : bookLevel === level ? 0.4 : 0.1
      // Users who do not know the word guess one of four answers.
      return random() < knownShare || random() < 0.25
    }
    const found = range(100).filter(
      () => Math.abs(takeAssessment(createGuest(), isAnswerCorrect).level - level) <= 1,
    )
    expect(found.length, `level ${level}`).toBeGreaterThanOrEqual(90)
  }
})

test.each<[string, (answers: string[]) => string | undefined]>([
  ['longest answer', (answers) => maxBy(answers, (text) => text.length)],
  ['first answer in alphabetical order', (answers) => [...answers].sort()[0]],
])('always choosing the %s does not pass the first level', (_title, choose) => {
  const levels = range(50).map(
    () =>
      takeAssessment(
        createGuest(),
        ({ answer, incorrectAnswers }) => choose([...incorrectAnswers, answer]) === answer,
      ).level,
  )
  expect(new Set(levels)).toEqual(new Set([1]))
})

test('no word is repeated within an assessment, or in the next one of the same user', () => {
  const account = createGuest()
  const failAtLevel =
    (level: number): IsAnswerCorrect =>
    (_question, bookLevel) =>
      bookLevel < level
  const assessments = [takeAssessment(account, failAtLevel(9)), takeAssessment(account, failAtLevel(10))]
  const words = assessments.flatMap((assessment) => assessment.words)
  expect(new Set(words).size).toBe(words.length)
})

test('each vocabulary question marks its word and has four different answers', () => {
  const invalidQuestions = LibraryTexts.vocabulary.filter(
    ({ question, answer, incorrectAnswers }) =>
      !/<b>[^<]+<\/b>/.test(question) || new Set([answer, ...incorrectAnswers]).size !== 4,
  )
  expect(invalidQuestions).toEqual([])
})
