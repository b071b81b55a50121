import { shuffle } from 'es-toolkit'
import { shortUuid } from '@/core/utilities/identifiers'

export interface TestAnswer {
  text: string
  correct: boolean
}

/** A question as the server gives it. */
export interface QuestionRecord {
  id?: string
  /** Markup; the word that is asked for stands in an element of its own. */
  question: string
  answer?: string
  incorrectAnswers?: string[] | Record<string, string>
  /** Given in place of the two fields above. */
  answers?: TestAnswer[]
  audio?: string
  image?: string
}

export interface TestQuestionView {
  id: string
  question: string
  answers: TestAnswer[]
  audio?: string
  image?: string
}

function listAnswers({ answer = '', incorrectAnswers = [] }: QuestionRecord): TestAnswer[] {
  const wrong = Object.values(incorrectAnswers).map((text) => ({ text, correct: false }))
  return [{ text: answer, correct: true }, ...wrong]
}

/** The answers are mixed here, so that they stay in place while the question is shown. */
export const createTestQuestionView = (record: QuestionRecord): TestQuestionView => ({
  id: record.id || shortUuid(),
  question: record.question,
  answers: shuffle(record.answers ?? listAnswers(record)),
  audio: record.audio,
  image: record.image,
})
