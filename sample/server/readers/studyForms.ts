/*
 * Builds the readers that turn unknown values from clients into comments, essay tasks and tests.
 * Records are put together from the field readers of `form`, and `withId` then rejects a record
 * without its id. `satisfies` makes the compiler compare the results with the types of the stored
 * state.
 */
import { form, type Form } from '../rest/form'
import type { StoredExercise, StudyMaterials } from '../state/SampleState'

const { text, number, flag, list, record, map, plain } = form

const dated = { createdAt: number, modifiedAt: number }

const question = record({
  _id: text,
  testId: text,
  question: text,
  answer: text,
  // The wrong answers can come as a list or as a map. The map is tried only if the value cannot be
  // read as a list.
  incorrectAnswers: (value) => list(text)(value) ?? map(text)(value),
  type: text,
  image: text,
  audio: text,
})

const noteFields = record({
  id: (value) => text(value) ?? number(value),
  ...dated,
  paragraphId: text,
  note: text,
  position: text,
  category: number,
  studyGuide: flag,
  isDeleted: flag,
})

/** Of a deleted one its text is gone. */
function paraNote(value: unknown) {
  // A value that cannot be read becomes an object without `id`, which `withId` then turns into
  // undefined.
  const { note, ...fields } = noteFields(value) ?? {}
  return fields.isDeleted ? fields : { ...fields, note }
}

const essayTask = record({
  _id: text,
  ...dated,
  publicationId: text,
  locator: record({ type: text, paragraphId: text, index: number }),
  topic: text,
  comment: text,
  wordsLimit: number,
})

const test = record({
  _id: text,
  ...dated,
  publicationId: text,
  locator: text,
  paragraphNumber: number,
  originalId: text,
  name: text,
  description: text,
  type: text,
  testType: text,
  testQuestionsCount: number,
  testQuestions: list(question),
  anchor: flag,
  dataAttr: text,
  isEditor: flag,
  state: text,
  progress: map(plain),
})

const withId =
  <Field extends string, Read extends object>(field: Field, read: Form<Read>) =>
  (value: unknown): (Read & Record<Field, string>) | undefined => {
    const found = read(value)
    // This tests whether the key is present, not what its value is. The cast relies on `read` for
    // the type.
    return found && field in found ? (found as Read & Record<Field, string>) : undefined
  }

/** What stands between the paragraphs of a book, as readers send it. */
export const studyForms = {
  comments: list(withId('id', paraNote)) satisfies Form<StudyMaterials['comments']>,
  essayTask: withId('_id', essayTask) satisfies Form<StoredExercise>,
  test: withId('_id', test) satisfies Form<StoredExercise>,
}
