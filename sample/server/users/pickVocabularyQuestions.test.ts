import { maxBy, range } from 'es-toolkit'
import { expect, test } from 'vitest'
import {
  calculateBookLevel,
  addAnswer,
  getNextCorpusLevel,
  isAssessmentOver,
  createProgress,
} from '../../../src/assessment/levels/AssessmentProgress'
import { CorpusLevelFetchAmounts } from '../../../src/assessment/levels/levelTables'
import { createRandom } from '../../library/createRandom'
import { LibraryTexts, type VocabularyQuestion } from '../files/LibraryTexts'
import { createGuest } from '../sessions/createSession'
import type { Account } from '../state/SampleState'
import { pickVocabularyQuestions } from './pickVocabularyQuestions'

type Reader = (question: Omit<VocabularyQuestion, 'level'>, bookLevel: number) => boolean

/** Climbs until a level is too hard; gives the level found and the words that were asked for. */
function takeTest(account: Account, knows: Reader): { found: number; words: string[] } {
  let climb = createProgress()
  const words = []
  while (!isAssessmentOver(climb)) {
    const amount = CorpusLevelFetchAmounts[climb.corpusLevel]!
    for (const question of pickVocabularyQuestions(account, climb.corpusLevel, amount) ?? []) {
      words.push(question.id)
      climb = addAnswer(climb, knows(question, climb.bookLevel))
      if (climb.outcome) break
    }
    if (!isAssessmentOver(climb)) climb = { ...climb, corpusLevel: getNextCorpusLevel(climb) }
  }
  return { found: Math.floor(calculateBookLevel(climb)), words }
}

test('readers who guess what they do not know are placed at their level or next to it', () => {
  const random = createRandom(7)
  for (const level of range(1, 13)) {
    const knows: Reader = (_, bookLevel) => {
      const share = bookLevel < level ? 0.95 : bookLevel === level ? 0.4 : 0.1
      return random() < share || random() < 0.25
    }
    const placed = range(100).filter(() => Math.abs(takeTest(createGuest(), knows).found - level) <= 1)
    expect(placed.length, `level ${level}`).toBeGreaterThanOrEqual(90)
  }
})

test.each<[string, (answers: string[]) => string | undefined]>([
  ['the longest', (answers) => maxBy(answers, (text) => text.length)],
  ['the first of the alphabet', (answers) => [...answers].sort()[0]],
])('who always takes the answer that is %s does not pass the first level', (_, choose) => {
  const found = range(50).map(
    () =>
      takeTest(
        createGuest(),
        ({ answer, incorrectAnswers }) => choose([...incorrectAnswers, answer]) === answer,
      ).found,
  )
  expect(new Set(found)).toEqual(new Set([1]))
})

test('no word comes twice, in the next test neither', () => {
  const account = createGuest()
  const failAt =
    (level: number): Reader =>
    (_question, bookLevel) =>
      bookLevel < level
  const words = [takeTest(account, failAt(9)), takeTest(account, failAt(10))].flatMap((taken) => taken.words)
  expect(new Set(words).size).toBe(words.length)
})

test('each question marks its word and has four different answers', () => {
  const broken = LibraryTexts.vocabulary.filter(
    ({ question, answer, incorrectAnswers }) =>
      !/<b>[^<]+<\/b>/.test(question) || new Set([answer, ...incorrectAnswers]).size !== 4,
  )
  expect(broken).toEqual([])
})
