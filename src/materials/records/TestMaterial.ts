/*
 * Turns the stored form of a quiz or set of flashcards into an object with a default for each
 * missing value, so that its conversions need no checks of their own. The stored `_id` and
 * `locator` become `id` and `paragraphId`, and `createRawMaterial` reverses this. The conversions
 * read the fields at the time of the call, so questions passed to `changeTestQuestions` earlier
 * are included. The subclasses differ only in `type`, and the builders collect fields under their
 * stored names.
 */
import type { AppMode } from '@/core/constants/application/AppModes'
import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { uuid } from '@/core/utilities/identifiers'
import { createFluentBuilder, type FluentBuilder } from '@/materials/records/createFluentBuilder'
import { ExerciseListView } from '@/materials/records/ExerciseListView'
import { createRawTest, type RawQuestion, type RawTest } from '@/materials/records/RawTest'
import { TestEditorView, type TestType } from '@/materials/records/TestEditorView'

/** The stored form of a test. */
export interface TestSource {
  _id?: string
  /** The id of its paragraph, such as "para_12". */
  locator?: string
  publicationId?: string
  createdAt?: number
  modifiedAt?: number
  testQuestions?: RawQuestion[]
  name?: string
  description?: string
  testQuestionsCount?: number
}

/** A quiz or set of flashcards. */
export abstract class TestMaterial {
  /**
   * Set by the subclass after this constructor has run, so the constructor cannot read it.
   */
  abstract readonly type: TestType
  readonly id: string
  readonly paragraphId: string
  readonly publicationId: string
  readonly createdAt: number
  readonly modifiedAt: number
  /** Empty until the questions are loaded. */
  testQuestions: RawQuestion[]
  readonly name: string
  readonly description: string
  /**
   * Taken from the source and not counted from `testQuestions`, so it can be 12 while that list is
   * still empty.
   */
  readonly testQuestionsCount: number

  constructor(source: TestSource) {
    this.id = source._id ?? uuid()
    this.paragraphId = source.locator ?? ''
    this.publicationId = source.publicationId ?? ''
    this.createdAt = source.createdAt ?? Date.now()
    this.modifiedAt = source.modifiedAt ?? Date.now()
    this.testQuestions = source.testQuestions ?? []
    this.name = source.name ?? ''
    this.description = source.description ?? ''
    this.testQuestionsCount = source.testQuestionsCount ?? 0
  }

  changeTestQuestions(questions?: RawQuestion[]): void {
    // Undefined keeps the present questions, but an empty list replaces them, and
    // `isTestInfoComplete` then returns false.
    if (questions) this.testQuestions = questions
  }

  /** Whether the questions are loaded. */
  isTestInfoComplete(): boolean {
    return this.testQuestions.length > 0
  }

  createTestEditorView(): TestEditorView {
    return new TestEditorView(this)
  }

  createExerciseListView(appMode: AppMode): ExerciseListView {
    const { id, paragraphId: paraId, name, description, testQuestionsCount: count, type } = this
    return new ExerciseListView({ id, paraId, name, description, count, type, appMode })
  }

  createRawMaterial(): RawTest {
    const { id, paragraphId, type } = this
    // The spread supplies the fields whose names agree, and the other three are added under their
    // stored names. `createRawTest` picks the fields it knows, so `id` and `paragraphId` do not
    // reach the result, and its `type` is "Test" while this material's type becomes `testType`.
    return createRawTest({ ...this, _id: id, locator: paragraphId, testType: type })
  }
}

export class QuizMaterial extends TestMaterial {
  readonly type = MaterialTypes.QUIZ
}

export class FlashcardMaterial extends TestMaterial {
  readonly type = MaterialTypes.FLASHCARD
}

const setters = {
  setId: (_id: string) => ({ _id }),
  setQuestionsCount: (testQuestionsCount: number) => ({ testQuestionsCount }),
  setPublicationId: (publicationId: string) => ({ publicationId }),
  setName: (name: string) => ({ name }),
  // Sets both times, because the constructor would otherwise take the present as `modifiedAt`:
  // `setCreatedAt(5)` gives 5 for both.
  setCreatedAt: (createdAt: number) => ({ createdAt, modifiedAt: createdAt }),
  setParagraphId: (locator: string) => ({ locator }),
  setDescription: (description: string) => ({ description }),
  setTestQuestions: (testQuestions: RawQuestion[]) => ({ testQuestions }),
  // These two have no effect, because a `TestMaterial` does not have these fields.
  setParagraphNumber: (paragraphNumber: number) => ({ paragraphNumber }),
  setOriginalId: (originalId: string) => ({ originalId }),
}

export const createQuizBuilder = (): FluentBuilder<typeof setters, QuizMaterial> =>
  createFluentBuilder(setters, (fields) => new QuizMaterial(fields))

export const createFlashcardBuilder = (): FluentBuilder<typeof setters, FlashcardMaterial> =>
  createFluentBuilder(setters, (fields) => new FlashcardMaterial(fields))
