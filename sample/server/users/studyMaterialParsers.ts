import { parsers, type Parser } from '../rest/parsers'
import type { StoredExercise, StudyMaterials } from '../state/SampleState'

const { text, number, boolean, list, object, dictionary, primitive } = parsers

const dated = { createdAt: number, modifiedAt: number }

const question = object({
  _id: text,
  testId: text,
  question: text,
  answer: text,
  incorrectAnswers: (value) => list(text)(value) ?? dictionary(text)(value),
  type: text,
  image: text,
  audio: text,
})

const noteFields = object({
  id: (value) => text(value) ?? number(value),
  ...dated,
  paragraphId: text,
  note: text,
  position: text,
  category: number,
  studyGuide: boolean,
  isDeleted: boolean,
})

/** Of a deleted one its text is gone. */
function paraNote(value: unknown) {
  const { note, ...fields } = noteFields(value) ?? {}
  return fields.isDeleted ? fields : { ...fields, note }
}

const essayTask = object({
  _id: text,
  ...dated,
  publicationId: text,
  locator: object({ type: text, paragraphId: text, index: number }),
  topic: text,
  comment: text,
  wordsLimit: number,
})

const test = object({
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
  anchor: boolean,
  dataAttr: text,
  isEditor: boolean,
  state: text,
  progress: dictionary(primitive),
})

const withId =
  <Field extends string, Read extends object>(field: Field, read: Parser<Read>) =>
  (value: unknown): (Read & Record<Field, string>) | undefined => {
    const found = read(value)
    return found && field in found ? (found as Read & Record<Field, string>) : undefined
  }

/** What stands between the paragraphs of a book, as readers send it. */
export const studyMaterialParsers = {
  comments: list(withId('id', paraNote)) satisfies Parser<StudyMaterials['comments']>,
  essayTask: withId('_id', essayTask) satisfies Parser<StoredExercise>,
  test: withId('_id', test) satisfies Parser<StoredExercise>,
}
