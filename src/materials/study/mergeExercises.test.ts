import { expect, test } from 'vitest'
import { diffExercises, type ExerciseRecord } from '@/materials/study/exerciseEdits'
import { mergeUnsavedChanges, mergeWithStored } from '@/materials/study/mergeExercises'

/**
 * Creates a quiz from a text: its name, then questions of one word each. The first letter of a question is its id, so
 * "beech" is an edited version of "birch".
 */
const createQuiz = (text: string, modifiedAt: number): ExerciseRecord => {
  const [name, ...questions] = text.split(' ')
  return {
    name,
    testQuestions: questions.map((question) => ({ _id: question.charAt(0), question })),
    modifiedAt,
  }
}
/** Returns the text of a quiz, with its questions in alphabetical order. */
const toText = ({ name, testQuestions = [] }: ExerciseRecord) =>
  [name, ...testQuestions.map(({ question }) => question).sort()].join(' ')

const original = createQuiz('Words ash birch', 1)
const withEdits = (quiz: ExerciseRecord, before = original) => ({
  ...quiz,
  edits: diffExercises(before, quiz),
})

test.each([
  ['Words ash birch cedar', 'Words ash birch dogwood', 'Words ash birch cedar dogwood'],
  ['Words birch', 'Trees ash birch', 'Trees birch'],
  ['Oaks ash beech', 'Trees alder birch', 'Trees alder beech'],
  ['Words ash', 'Words ash beech', 'Words ash'],
])(
  'merging the changed quiz "%s" with the later version "%s" of another device or tab results in "%s"',
  (early, late, merged) => {
    const [earlyQuiz, lateQuiz] = [createQuiz(early, 2), createQuiz(late, 3)]
    const [earlyChange, lateChange] = [withEdits(earlyQuiz), withEdits(lateQuiz)]
    // Two devices: the change of one is already stored.
    expect(toText(mergeWithStored(earlyQuiz, lateChange))).toBe(merged)
    expect(toText(mergeWithStored(lateQuiz, earlyChange))).toBe(merged)
    // Two offline tabs: both changes are unsaved.
    expect(toText(mergeWithStored(original, mergeUnsavedChanges(earlyChange, lateChange)))).toBe(merged)
    expect(toText(mergeWithStored(original, mergeUnsavedChanges(lateChange, earlyChange)))).toBe(merged)
  },
)

test('a quiz keeps a question even if two devices delete different ones', () => {
  const change = withEdits(createQuiz('Words birch', 3))
  expect(toText(mergeWithStored(createQuiz('Words ash', 2), change))).toBe('Words birch')
})

test('a question that was added and then deleted before the first save is not saved', () => {
  const added = createQuiz('Words ash birch cedar', 2)
  const deleted = createQuiz('Words ash birch', 3)
  const change = mergeUnsavedChanges(withEdits(added), withEdits(deleted, added))
  expect(toText(mergeWithStored(original, change))).toBe('Words ash birch')
})

test('an edit replaces an earlier one that was saved, but whose response did not arrive', () => {
  const [first, second, third] = ['Words ash beech', 'Words ash bay', 'Words ash box'].map((text, index) =>
    createQuiz(text, index + 2),
  ) as [ExerciseRecord, ExerciseRecord, ExerciseRecord]
  const firstChange = withEdits(first)
  const secondChange = mergeUnsavedChanges(firstChange, withEdits(second, first))
  const thirdChange = mergeUnsavedChanges(secondChange, withEdits(third, second))
  // The clock of another device is ahead, so the stored version seems to be newer than the edits.
  const stored = mergeWithStored(createQuiz('Trees ash birch', 100), firstChange)
  expect(toText(mergeWithStored(stored, secondChange))).toBe('Trees ash bay')
  expect(toText(mergeWithStored(stored, thirdChange))).toBe('Trees ash box')
  expect(toText(mergeWithStored(mergeWithStored(stored, secondChange), thirdChange))).toBe('Trees ash box')
  // None of the edits was saved.
  expect(toText(mergeWithStored(createQuiz('Trees ash birch', 100), thirdChange))).toBe('Trees ash box')
  // Here the other device has edited the same question.
  expect(toText(mergeWithStored(createQuiz('Trees ash bramble', 100), thirdChange))).toBe('Trees ash bramble')
})

/** Returns the quiz as a server stores it that replaces the given question ids. */
const replaceIds = (quiz: ExerciseRecord, ids: string): ExerciseRecord => ({
  ...quiz,
  testQuestions: quiz.testQuestions?.map((question) =>
    ids.includes(question._id ?? '') ? { ...question, _id: `server-${question._id}` } : question,
  ),
})

test.each([
  ['a, b', 'Words ash beech'],
  ['a, b', 'Words ash birch cedar'],
  ['a, b', 'Words birch'],
  ['b', 'Words ash beech'],
])(
  'if the server has given the questions "%s" new ids, the edited quiz "%s" is saved as the user has edited it',
  (ids, text) => {
    const quiz = createQuiz(text, 3)
    expect(mergeWithStored(replaceIds({ ...original, modifiedAt: 2 }, ids), withEdits(quiz))).toEqual(quiz)
  },
)

test('a new question is added at the end, even if the server has replaced the id of the previous one', () => {
  const change = withEdits(createQuiz('Words ash birch cedar', 3))
  const { testQuestions } = mergeWithStored(replaceIds(original, 'b'), change)
  expect(testQuestions?.map(({ question }) => question)).toEqual(['ash', 'birch', 'cedar'])
})

test('changes of another device are kept, even if it has deleted a question and entered it again', () => {
  const stored = replaceIds(createQuiz('Trees ash birch cedar', 2), 'b')
  const change = withEdits(createQuiz('Words alder birch', 3))
  expect(toText(mergeWithStored(stored, change))).toBe('Trees alder birch cedar')
})
