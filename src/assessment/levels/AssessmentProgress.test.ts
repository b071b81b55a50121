/*
 * Plays whole assessments through the pure progress functions, without a store or a server.
 * Answers written as strings of signs are folded into a progress object, each call taking the
 * object that the previous one returned. The outcome, the result and the next corpus level are
 * then read from the last object.
 */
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

/** Adds an answer for each character: "+" is correct, "-" is wrong. */
const addAnswers = (progress: AssessmentProgress, answers: string): AssessmentProgress =>
  [...answers].reduce((current, sign) => addAnswer(current, sign === '+'), progress)

const flags = { completed: true, completedMandatoryQuestions: true }

// In the second row, 7 of the 8 correct answers needed give 7 / 8 = 0.875, rounded down to 1.87,
// and the mastery level is 1000 + 700.
test.each([
  { start: 1, answers: '++++++++', outcome: 'passed', bookLevel: 2, masteryLevel: 1800 },
  { start: 1, answers: '+++++++---', outcome: 'failed', bookLevel: 1.87, masteryLevel: 1700 },
  { start: 7, answers: '+-++-', outcome: 'failed', bookLevel: 7.75, masteryLevel: 7300 },
  { start: 12, answers: '-+-+++++++', outcome: 'passed', bookLevel: 12.9, masteryLevel: 12800 },
  { start: 6, answers: '+++', outcome: undefined, bookLevel: 6.37, masteryLevel: 6300 },
])(
  'after the answers $answers at book level $start, the result is level $bookLevel',
  ({ start, answers, outcome, ...found }) => {
    const progress = addAnswers(createProgress(start), answers)
    expect(progress.outcome).toBe(outcome)
    expect(createResult(progress, flags)).toMatchObject(found)
    // Passing ends the assessment only from level 12. The first row also passes, but goes on at
    // level 2.
    expect(isAssessmentOver(progress)).toBe(outcome === 'failed' || start === 12)
  },
)

test('from book level 6 on, levels 7 and 8 share a corpus level, 9 and 10 too, and each other level has its own', () => {
  let progress = createProgress(6)
  const corpusLevels = []
  while (!isAssessmentOver(progress)) {
    // Levels 7 to 10 have 5 questions, the others 10. Of these, 80 % must be answered correctly.
    progress = addAnswers(progress, progress.bookLevel > 6 && progress.bookLevel < 11 ? '++++' : '++++++++')
    // After level 12 is passed, the loop must stop here, or corpus level 14 would be added to the
    // list.
    if (isAssessmentOver(progress)) break
    progress = { ...progress, corpusLevel: getNextCorpusLevel(progress) }
    corpusLevels.push(progress.corpusLevel)
  }
  expect(corpusLevels).toEqual([10, 10, 11, 11, 12, 13])
  expect(calculateBookLevel(progress)).toBe(12.9)
})
