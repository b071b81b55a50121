import { expect, test } from 'vitest'
import { type ExerciseRecord, diffExercises, mergeUnsentChanges, mergeWithStored } from '@/materials/study/mergeExercises'

const quiz = (text: string, modifiedAt: number): ExerciseRecord => {
  const [name, ...words] = text.split(' ')
  return { name, testQuestions: words.map((word) => ({ _id: word.charAt(0), question: word })), modifiedAt }
}
const read = ({ name, testQuestions = [] }: ExerciseRecord) =>
  [name, ...testQuestions.map(({ question }) => question).sort()].join(' ')

const before = quiz('Words ash birch', 1)
const change = (now: ExerciseRecord) => ({ ...now, edits: diffExercises(before, now) })

test.each([
  ['Words ash birch cedar', 'Words ash birch dogwood', 'Words ash birch cedar dogwood'],
  ['Words birch', 'Trees ash birch', 'Trees birch'],
  ['Oaks ash beech', 'Trees alder birch', 'Trees alder beech'],
  ['Words ash', 'Words ash beech', 'Words ash'],
])('"%s" and later "%s" make "%s", whichever is stored first', (earlier, later, joined) => {
  const [one, other] = [quiz(earlier, 2), quiz(later, 3)]
  const [first, second] = [change(one), change(other)]
  expect(read(mergeWithStored(one, second))).toBe(joined)
  expect(read(mergeWithStored(other, first))).toBe(joined)
  // Two tabs without a network.
  expect(read(mergeWithStored(before, mergeUnsentChanges(first, second)))).toBe(joined)
  expect(read(mergeWithStored(before, mergeUnsentChanges(second, first)))).toBe(joined)
})

test('a test of which both sides have deleted another question keeps one', () => {
  expect(read(mergeWithStored(quiz('Words ash', 2), change(quiz('Words birch', 3))))).toBe('Words birch')
})

test('a question that was added and deleted again before it was sent does not come back', () => {
  const added = quiz('Words ash birch cedar', 2)
  const deleted = quiz('Words ash birch', 3)
  const changes = mergeUnsentChanges(change(added), { ...deleted, edits: diffExercises(added, deleted) })
  expect(read(mergeWithStored(before, changes))).toBe('Words ash birch')
})

test('a correction of what is still on its way counts, also when another device is ahead of the clock', () => {
  const [first, second, third] = ['Words ash beech', 'Words ash bay', 'Words ash box'].map((text, index) =>
    quiz(text, index + 2),
  ) as [ExerciseRecord, ExerciseRecord, ExerciseRecord]
  const one = change(first)
  const two = mergeUnsentChanges(one, { ...second, edits: diffExercises(first, second) })
  const three = mergeUnsentChanges(two, { ...third, edits: diffExercises(second, third) })
  const stored = mergeWithStored(quiz('Trees ash birch', 100), one)
  expect(read(mergeWithStored(stored, two))).toBe('Trees ash bay')
  expect(read(mergeWithStored(stored, three))).toBe('Trees ash box')
  expect(read(mergeWithStored(mergeWithStored(stored, two), three))).toBe('Trees ash box')
  expect(read(mergeWithStored(quiz('Trees ash bramble', 100), three))).toBe('Trees ash bramble')
})

/** The first letters are those of the questions. */
const giveOwnIds = (exercise: ExerciseRecord, letters: string): ExerciseRecord => ({
  ...exercise,
  testQuestions: exercise.testQuestions?.map((question) =>
    letters.includes(question._id ?? '') ? { ...question, _id: `own-${question._id}` } : question,
  ),
})

test.each([
  ['Words ash beech', 'ab'],
  ['Words ash birch cedar', 'ab'],
  ['Words birch', 'ab'],
  ['Words ash beech', 'b'],
])('a server that gives questions ids of its own gets "%s" as it was written (%s)', (text, letters) => {
  const now = quiz(text, 3)
  expect(mergeWithStored(giveOwnIds({ ...before, modifiedAt: 2 }, letters), change(now))).toEqual(now)
})

test('questions that are added one after another stay so where the server gives each an id of its own', () => {
  const { testQuestions } = mergeWithStored(giveOwnIds(before, 'b'), change(quiz('Words ash birch cedar', 3)))
  expect(testQuestions?.map(({ question }) => question)).toEqual(['ash', 'birch', 'cedar'])
})

test('what another device has added and renamed stays, also when it has typed a question anew', () => {
  const stored = giveOwnIds(quiz('Trees ash birch cedar', 2), 'b')
  expect(read(mergeWithStored(stored, change(quiz('Words alder birch', 3))))).toBe('Trees alder birch cedar')
})
