import { uuid } from '@/core/utilities/identifiers'
import { type QuestionSource, QuestionsView, TestQuestion } from '@/materials/records/TestEditorView'

/*
 * Tests about single words. "BNC" is the British National Corpus, from which the words are taken. A question has two
 * forms: `BNCTestQuestion` while it is edited, and `BNCTestQuestionServer` when it is sent. `MaterialsFactory` creates
 * both, but the application has no editor for such tests yet.
 */

interface BNCQuestionSource extends QuestionSource {
  level?: number | null
  /** The word that is tested. */
  word?: string
}

interface BNCTestSource {
  name: string
  description: string
  questions: BNCQuestionSource[]
  type: string
  questionsCount: number
}

/** Returns the fields of a new question, with empty texts for the correct answer and three incorrect ones. */
export const getEmptyQuestionParams = () => ({
  word: '',
  question: '',
  answer: '',
  incorrectAnswers: ['', '', ''],
})

/** A question about a word while it is edited. `createServerQuestion` converts it to the form that is sent. */
export class BNCTestQuestion extends TestQuestion {
  readonly _id: string
  level?: number | null
  word?: string
  /** Set by `createServerQuestion`. */
  declare answer?: string
  declare incorrectAnswers?: string[]

  constructor(source: BNCQuestionSource = {}) {
    super(source)
    this._id = source._id ?? uuid()
    this.id = this._id
    this.level = source.level
    this.word = source.word
  }
}

/** A question about a word, in the form that the server sends and expects. */
export class BNCTestQuestionServer {
  readonly _id: string
  readonly word?: string
  readonly level: number | null
  readonly question: string
  readonly answer?: string
  readonly incorrectAnswers?: string[]

  constructor(source: Omit<BNCTestQuestionServer, 'level'> & { level?: number | null }) {
    this._id = source._id
    this.word = source.word
    this.level = source.level ?? null
    this.question = source.question
    this.answer = source.answer
    this.incorrectAnswers = source.incorrectAnswers
  }
}

/**
 * Converts a question to the server's form. Also changes the question itself: the correct answer moves from `answers`
 * to `answer`. A second call would therefore move an incorrect answer there, so call it only once for each question.
 */
export function createServerQuestion(question: BNCTestQuestion): BNCTestQuestionServer {
  const [answer] = question.answers.splice(question.correctAnswerIndex, 1)
  return new BNCTestQuestionServer(Object.assign(question, { answer, incorrectAnswers: question.answers }))
}

/** A test about single words while it is edited. */
export class BNCTestView extends QuestionsView<BNCQuestionSource, BNCTestQuestion> {
  name: string
  description: string
  readonly testType: string

  constructor(source: BNCTestSource) {
    super(source.questions, source.questionsCount)
    this.name = source.name
    this.description = source.description
    this.testType = source.type
  }

  protected createQuestion(source?: BNCQuestionSource): BNCTestQuestion {
    return new BNCTestQuestion(source)
  }

  setQuestions(questions: BNCTestQuestion[]): void {
    this.testQuestions = questions
  }

  addEmptyQuestion(): void {
    this.addQuestion(getEmptyQuestionParams())
  }

  /** This test is sent unchanged. */
  createRawMaterial(): this {
    return this
  }
}
