import { expect, test } from 'vitest'
import {
  calculateBookLevel,
  addAnswer,
  createResult,
  getNextCorpusLevel,
  isAssessmentOver,
  createProgress,
  type AssessmentProgress,
} from '@/assessment/levels/AssessmentProgress'

const answer = (climb: AssessmentProgress, answers: string): AssessmentProgress =>
  [...answers].reduce((current, sign) => addAnswer(current, sign === '+'), climb)

const flags = { completed: true, completedMandatoryQuestions: true }

test.each([
  { start: 1, answers: '++++++++', outcome: 'passed', bookLevel: 2, masteryLevel: 1800 },
  { start: 1, answers: '+++++++---', outcome: 'failed', bookLevel: 1.87, masteryLevel: 1700 },
  { start: 7, answers: '+-++-', outcome: 'failed', bookLevel: 7.75, masteryLevel: 7300 },
  { start: 12, answers: '-+-+++++++', outcome: 'passed', bookLevel: 12.9, masteryLevel: 12800 },
  { start: 6, answers: '+++', outcome: undefined, bookLevel: 6.37, masteryLevel: 6300 },
])('level $start answered $answers: $bookLevel', ({ start, answers, outcome, ...found }) => {
  const climb = answer(createProgress(start), answers)
  expect(climb.outcome).toBe(outcome)
  expect(createResult(climb, flags)).toMatchObject(found)
  expect(isAssessmentOver(climb)).toBe(outcome === 'failed' || start === 12)
})

test('the words follow the books, and serve two levels of books one after the other', () => {
  let climb = createProgress(6)
  const corpusLevels = []
  while (!isAssessmentOver(climb)) {
    climb = answer(climb, climb.bookLevel > 6 && climb.bookLevel < 11 ? '++++' : '++++++++')
    if (isAssessmentOver(climb)) break
    climb = { ...climb, corpusLevel: getNextCorpusLevel(climb) }
    corpusLevels.push(climb.corpusLevel)
  }
  expect(corpusLevels).toEqual([10, 10, 11, 11, 12, 13])
  expect(calculateBookLevel(climb)).toBe(12.9)
})
