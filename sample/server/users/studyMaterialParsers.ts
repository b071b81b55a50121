import { parsers, type Parser } from '../rest/parsers'
import type { StoredExercise, StudyMaterials } from '../state/SampleState'

const { text, number, boolean, list, object, dictionary, primitive } = parsers

const times = { createdAt: number, modifiedAt: number }

const parseQuestion = object({
  _id: text,
  testId: text,
  question: text,
  answer: text,
  // The client sends a list, or an object whose keys are the indexes.
  incorrectAnswers: (value) => list(text)(value) ?? dictionary(text)(value),
  type: text,
  image: text,
  audio: text,
})

const parseNoteFields = object({
  id: (value) => text(value) ?? number(value),
  ...times,
  paragraphId: text,
  note: text,
  position: text,
  category: number,
  studyGuide: boolean,
  isDeleted: boolean,
})

/** Parses a note. Leaves out the text if the note is deleted. */
function parseParaNote(value: unknown) {
  const { note, ...fields } = parseNoteFields(value) ?? {}
  return fields.isDeleted ? fields : { ...fields, note }
}

const parseEssayTask = object({
  _id: text,
  ...times,
  publicationId: text,
  locator: object({ type: text, paragraphId: text, index: number }),
  topic: text,
  comment: text,
  wordsLimit: number,
})

const parseTest = object({
  _id: text,
  ...times,
  publicationId: text,
  locator: text,
  paragraphNumber: number,
  originalId: text,
  name: text,
  description: text,
  type: text,
  testType: text,
  testQuestionsCount: number,
  testQuestions: list(parseQuestion),
  anchor: boolean,
  dataAttr: text,
  isEditor: boolean,
  state: text,
  progress: dictionary(primitive),
})

/** Returns a parser that accepts only objects with an id. `idField` is the name of the id's field. */
const requireId =
  <IdField extends string, Parsed extends object>(idField: IdField, parse: Parser<Parsed>) =>
  (value: unknown): (Parsed & Record<IdField, string>) | undefined => {
    const parsed = parse(value)
    return parsed && idField in parsed ? (parsed as Parsed & Record<IdField, string>) : undefined
  }

/**
 * Parsers for what users add between the paragraphs of a book: `comments` for a list of notes, the others for a single
 * exercise.
 */
export const studyMaterialParsers = {
  comments: list(requireId('id', parseParaNote)) satisfies Parser<StudyMaterials['comments']>,
  essayTask: requireId('_id', parseEssayTask) satisfies Parser<StoredExercise>,
  test: requireId('_id', parseTest) satisfies Parser<StoredExercise>,
}
