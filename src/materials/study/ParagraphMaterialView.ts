import { type Component, markRaw } from 'vue'
import { MaterialPositions, type MaterialPosition } from '@/core/constants/materials/MaterialPositions'
import type { MaterialType } from '@/core/constants/materials/MaterialTypes'
import type { EssayTaskMaterial } from '@/materials/records/EssayTaskMaterial'
import type { ParaNoteMaterial } from '@/materials/records/ParaNoteMaterial'
import type { FlashcardMaterial, QuizMaterial, TestMaterial } from '@/materials/records/TestMaterial'

export type StudyMaterial = ParaNoteMaterial | EssayTaskMaterial | QuizMaterial | FlashcardMaterial

/** A study material as it is shown before or after its paragraph. Each change of the material creates a new view. */
export abstract class ParagraphMaterialView {
  readonly id: string
  readonly type: MaterialType
  readonly paragraphId: string
  readonly createdAt: number
  /** The component that renders this view. Its prop `materialView` is the view, and it emits `materialEvent`. */
  readonly component: Component

  constructor({ id, type, paragraphId, createdAt }: StudyMaterial, component: Component) {
    this.id = id
    this.type = type
    this.paragraphId = paragraphId
    this.createdAt = createdAt
    this.component = markRaw(component)
  }
}

export class ParagraphNoteView extends ParagraphMaterialView {
  readonly modifiedAt: number
  readonly note: string
  readonly position: MaterialPosition

  constructor(material: ParaNoteMaterial, component: Component) {
    super(material, component)
    const { BEFORE_PARAGRAPH, AFTER_PARAGRAPH } = MaterialPositions
    this.modifiedAt = material.modifiedAt
    this.note = material.note
    // A stored position can be neither of the two. The note is then shown after the paragraph.
    this.position = material.position === BEFORE_PARAGRAPH ? BEFORE_PARAGRAPH : AFTER_PARAGRAPH
  }
}

/** The fields of an essay task. `EssayTaskView` is the only subclass at present. */
export abstract class EssayView extends ParagraphMaterialView {
  readonly publicationId?: string
  readonly topic?: string
  readonly wordsLimit?: number
  readonly comment: string

  constructor(material: EssayTaskMaterial, component: Component) {
    super(material, component)
    this.publicationId = material.publicationId
    this.topic = material.topic
    this.wordsLimit = material.wordsLimit
    this.comment = material.comment
  }
}

export class EssayTaskView extends EssayView {}

/** The fields that quizzes and flashcards have in common. */
export abstract class TestTaskView extends ParagraphMaterialView {
  readonly publicationId: string
  readonly name: string
  readonly description: string
  readonly testQuestionsCount: number
  /** True until a new test is saved for the first time. Before that, it has no questions. */
  readonly inProgress: boolean

  constructor(material: TestMaterial, component: Component) {
    super(material as QuizMaterial | FlashcardMaterial, component)
    this.publicationId = material.publicationId
    this.name = material.name
    this.description = material.description
    this.testQuestionsCount = material.testQuestionsCount
    this.inProgress = material.testQuestionsCount === 0
  }
}

export class QuizView extends TestTaskView {}

export class FlashcardView extends TestTaskView {}
