import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { uuid } from '@/core/utilities/identifiers'
import { translationKey } from '@/i18n/LocalizationService'
import { createFluentBuilder, type FluentBuilder } from '@/materials/records/createFluentBuilder'

/** A question of a quiz or set of flashcards, in the form that the server expects. */
export interface RawQuestion {
  _id?: string
  /** Despite its name, the id of the question, like `_id`. */
  testId?: string
  question: string
  answer: string
  /** By index, starting with 0. */
  incorrectAnswers: Record<number, string>
  /** "FlashcardStudy" for all questions that were edited in this application, even for those of a quiz. */
  type: string
  image?: string
  audio?: string
}

/** Leaves out `_id`, `image` and `audio` if `source` does not contain them. */
export const createRawQuestion = (source: Partial<RawQuestion>): RawQuestion => {
  const { _id, testId, image, audio } = source
  return {
    ...(_id !== undefined && { _id }),
    testId,
    question: source.question ?? '',
    answer: source.answer ?? '',
    incorrectAnswers: source.incorrectAnswers ?? { 0: '', 1: '', 2: '' },
    type: source.type ?? 'FlashcardStudy',
    ...(image !== undefined && { image }),
    ...(audio !== undefined && { audio }),
  }
}

// For `RawMaterialsFactory`. The application itself calls `createRawQuestion`.
const questionSetters = {
  setTestId: (testId: string) => ({ testId }),
  setQuestion: (question: string) => ({ question }),
  setAnswer: (answer: string) => ({ answer }),
  setIncorrectAnswers: (incorrectAnswers: Record<number, string>) => ({ incorrectAnswers }),
  setType: (type: string) => ({ type }),
}

export const createRawQuestionBuilder = (): FluentBuilder<typeof questionSetters, RawQuestion> =>
  createFluentBuilder(questionSetters, createRawQuestion)

interface RawTestSource {
  _id?: string
  testType?: string
  locator?: string
  createdAt?: number
  modifiedAt?: number
  name?: string
  description?: string
  originalId?: string
  paragraphNumber?: number
  publicationId?: string
  testQuestionsCount?: number
  testQuestions?: RawQuestion[]
}

/**
 * Returns a quiz or set of flashcards in the form that the server expects. It contains fields that this application
 * does not read, such as `anchor` and `dataAttr`.
 */
export function createRawTest(source: RawTestSource) {
  const _id = source._id ?? uuid()
  const createdAt = source.createdAt ?? Date.now()
  const title =
    source.testType === MaterialTypes.QUIZ
      ? translationKey('ManageTest.questions.label')
      : translationKey('ManageTest.flashcards.label')
  return {
    anchor: true,
    dataAttr: `data-selectable=none data-test-para="${source.locator}" data-test-id="${_id}"`,
    createdAt,
    description: source.description ?? '',
    isEditor: true,
    progress: { className: 'not_selected', current: 0, incorrect: 0, title },
    state: 'Edit',
    locator: source.locator,
    modifiedAt: source.modifiedAt ?? createdAt,
    name: source.name ?? '',
    originalId: source.originalId,
    paragraphNumber: source.paragraphNumber,
    publicationId: source.publicationId,
    testQuestionsCount: source.testQuestionsCount ?? 0,
    testType: source.testType,
    testQuestions: source.testQuestions ?? [],
    type: 'Test',
    _id,
  }
}

export type RawTest = ReturnType<typeof createRawTest>

// For `RawMaterialsFactory`. The application itself calls `createRawMaterial` of a test.
const testSetters = {
  setId: (_id: string) => ({ _id }),
  setTestType: (testType: string) => ({ testType }),
  setQuestionsCount: (testQuestionsCount: number) => ({ testQuestionsCount }),
  setPublicationId: (publicationId: string) => ({ publicationId }),
  setParagraphNumber: (paragraphNumber: number) => ({ paragraphNumber }),
  setOriginalId: (originalId: string) => ({ originalId }),
  setName: (name: string) => ({ name }),
  setCreatedAt: (createdAt: number) => ({ createdAt }),
  setLocator: (locator: string) => ({ locator }),
  setDescription: (description: string) => ({ description }),
  setTestQuestions: (testQuestions: RawQuestion[]) => ({ testQuestions }),
}

export const createRawTestBuilder = (): FluentBuilder<typeof testSetters, RawTest> =>
  createFluentBuilder(testSetters, createRawTest)
