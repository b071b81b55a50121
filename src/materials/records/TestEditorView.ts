import type { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { uuid } from '@/core/utilities/identifiers'

export type TestType = typeof MaterialTypes.QUIZ | typeof MaterialTypes.FLASHCARD

export interface QuestionSource {
  _id?: string
  question?: string
  answer?: string
  incorrectAnswers?: readonly string[] | Record<number, string>
  /** `image` and `audio` refer to uploaded files. */
  image?: string | null
  audio?: string | null
}

export const ANSWERS_COUNT = 4

/** A question while it is edited. The correct answer is the first one. */
export class TestQuestion {
  question: string
  id: string
  answers: string[]
  audio?: string | null
  image?: string | null
  correctAnswerIndex = 0

  constructor(source: QuestionSource = {}) {
    this.question = source.question ?? ''
    this.id = source._id ?? uuid()
    const { answer = '', incorrectAnswers } = source
    this.answers = incorrectAnswers ? [answer, ...Object.values(incorrectAnswers)] : []
    while (this.answers.length < ANSWERS_COUNT) this.answers.push('')
    this.audio = source.audio
    this.image = source.image
  }

  changeQuestion(question: string): void {
    this.question = question
  }

  addImage(image: string | null): void {
    this.image = image
  }

  addAudio(audio: string | null): void {
    this.audio = audio
  }

  changeCorrectAnswer(answer: string): void {
    this.answers[this.correctAnswerIndex] = answer
  }

  /** @param index The index among the incorrect answers. */
  changeIncorrectAnswerByIndex(answer: string, index: number): void {
    this.answers[index + 1] = answer
  }
}

/**
 * The common part of `TestEditorView` and `BNCTestView`: a list of questions that are being edited, one of which is
 * shown. `testQuestionsCount` includes questions that are not loaded yet.
 */
export abstract class QuestionsView<Source, Question extends { id: string }> {
  testQuestions: Question[]
  currentQuestionIndex = 0

  constructor(
    sources: readonly Source[],
    public testQuestionsCount: number,
  ) {
    this.testQuestions = sources.map((source) => this.createQuestion(source))
  }

  protected abstract createQuestion(source?: Source): Question

  abstract addEmptyQuestion(): void

  addQuestion(source?: Source): void {
    this.testQuestions.push(this.createQuestion(source))
    this.increaseQuestionsCount()
  }

  deleteQuestion(id: string): void {
    this.testQuestions = this.testQuestions.filter((question) => question.id !== id)
    this.decreaseQuestionsCount()
  }

  changeCurrentQuestion(index: number): void {
    this.currentQuestionIndex = index
  }

  increaseQuestionsCount(): void {
    this.testQuestionsCount += 1
  }

  decreaseQuestionsCount(): void {
    this.testQuestionsCount -= 1
  }
}

/** The fields of a quiz or set of flashcards that the editor needs. */
interface EditedTest {
  readonly id: string
  readonly type: TestType
  readonly name: string
  readonly description: string
  readonly publicationId: string
  readonly paragraphId: string
  readonly createdAt: number
  readonly testQuestions: readonly QuestionSource[]
  readonly testQuestionsCount: number
}

/** A quiz or set of flashcards while it is edited. */
export class TestEditorView extends QuestionsView<QuestionSource, TestQuestion> {
  readonly id: string
  name: string
  readonly bookId: string
  description: string
  /** The id of its paragraph, such as "para_12". */
  readonly locator: string
  readonly testType: TestType
  readonly createdAt: number
  /**
   * The version with which the next call of `saveTest` compares the test, to find out what the editor has changed. It
   * is the version of the previous call, even if that one could not be saved yet: `savedTests` repeats the save.
   */
  comparedVersion: Pick<EditedTest, 'name' | 'description' | 'testQuestions'>

  constructor(material: EditedTest) {
    super(material.testQuestions, material.testQuestionsCount)
    this.comparedVersion = material
    this.id = material.id
    this.name = material.name
    this.bookId = material.publicationId
    this.description = material.description
    this.locator = material.paragraphId
    this.testType = material.type
    this.createdAt = material.createdAt
  }

  protected createQuestion(source?: QuestionSource): TestQuestion {
    return new TestQuestion(source)
  }

  changeName(name: string): void {
    this.name = name
  }

  changeDescription(description: string): void {
    this.description = description
  }

  addEmptyQuestion(): void {
    this.addQuestion()
  }
}
