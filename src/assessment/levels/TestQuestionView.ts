import { shuffle } from 'es-toolkit'
import { shortUuid } from '@/core/utilities/identifiers'

export interface TestAnswer {
  text: string
  correct: boolean
}

/** A question as the server sends it. */
export interface QuestionRecord {
  id?: string
  /** HTML. The first element in it contains the word whose meaning the user must find. */
  question: string
  answer?: string
  incorrectAnswers?: string[] | Record<string, string>
  /** Replaces `answer` and `incorrectAnswers`, if it exists. */
  answers?: TestAnswer[]
  audio?: string
  image?: string
}

export interface TestQuestionView {
  id: string
  question: string
  answers: TestAnswer[]
  // The ids of files. The questions of the vocabulary assessment have none.
  audio?: string
  image?: string
}

/** Returns the correct answer, followed by the incorrect ones. */
function listAnswers({ answer = '', incorrectAnswers = [] }: QuestionRecord): TestAnswer[] {
  const incorrect = Object.values(incorrectAnswers).map((text) => ({ text, correct: false }))
  return [{ text: answer, correct: true }, ...incorrect]
}

/**
 * Converts a question from the server and shuffles its answers. They are only shuffled here, so that they do not move
 * while the question is displayed.
 */
export const createTestQuestionView = (record: QuestionRecord): TestQuestionView => ({
  id: record.id || shortUuid(),
  question: record.question,
  answers: shuffle(record.answers ?? listAnswers(record)),
  audio: record.audio,
  image: record.image,
})
