import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { type EditMode, EditModes } from '@/core/constants/reader/EditModes'
import type { MaterialsRequest } from '@/data/MaterialsRequest'

/** Where a caller wants to place a menu, in px. */
interface RequestedPosition {
  top?: number | null
  left?: number | null
  width?: number
}

/** Returns a CSS length. Negative values become 0. */
const toPixels = (value: number): string => `${Math.max(value, 0)}px`

/** CSS styles that place a menu inside the window. */
export class MenuPosition {
  top?: string
  'margin-left'?: string

  /**
   * Null and undefined have opposite meanings for the two values. Null keeps the old `top`, but removes the old `left`.
   * Undefined removes the old `top`, but keeps the old `left`. At present, the reader only creates empty positions.
   */
  changePosition({ top, left, width = 0 }: RequestedPosition): this {
    if (top !== null) this.top = top === undefined ? undefined : toPixels(top)
    if (left === null) this['margin-left'] = undefined
    else if (left !== undefined) this['margin-left'] = toPixels(Math.min(left, window.innerWidth - width))
    return this
  }

  resetPosition(): void {
    this.top = undefined
    this['margin-left'] = undefined
  }
}

/**
 * The data with which the editor for a study material opens. Its methods return the object, so calls can be chained.
 */
class MaterialMenuParams {
  paragraphId = ''
  menuMode: EditMode | '' = ''
  /** Identifies the publication to which the material belongs. */
  reqParams?: MaterialsRequest

  changeParagraphId(paragraphId: string): this {
    this.paragraphId = paragraphId
    return this
  }

  setEditMode(): this {
    this.menuMode = EditModes.EDIT
    return this
  }

  setAddMode(): this {
    this.menuMode = EditModes.ADD
    return this
  }
}

/** The data with which the editor for a paragraph note opens. */
export class ParaNoteMenuParams extends MaterialMenuParams {
  paragraphNote: object = {}
  /** Unlike a `MenuPosition`, it can be outside the window. */
  menuPosition = { top: '0px', 'margin-left': '0px' }
  /** Not used at present. */
  isNoteExtraOpened = false

  changeParagraphNote(paragraphNote: object): this {
    this.paragraphNote = paragraphNote
    return this
  }

  changeMenuPosition({ top, left }: { top: number; left: number }): this {
    this.menuPosition = { top: `${top}px`, 'margin-left': `${left}px` }
    return this
  }
}

/** The data with which the editor for an essay task opens. */
export class EssayTaskPopupParams extends MaterialMenuParams {
  /** Not used at present. */
  isMenuShown = true
  essay: object = {}

  changeEssay(essay: object): this {
    this.essay = essay
    return this
  }

  changeIsMenuShown(isMenuShown: boolean): this {
    this.isMenuShown = isMenuShown
    return this
  }
}

/** The data with which the editor for quizzes and flashcards opens. It only uses `testId` and `materialsId`. */
export class TestEditorParams {
  testId = ''
  /** The book whose materials are edited. */
  materialsId = ''
  testType: typeof MaterialTypes.QUIZ | typeof MaterialTypes.FLASHCARD | '' = ''
  paragraphId = ''

  changeTestId(testId: string): this {
    this.testId = testId
    return this
  }

  changeParagraphId(paragraphId: string): this {
    this.paragraphId = paragraphId
    return this
  }

  setQuizType(): this {
    this.testType = MaterialTypes.QUIZ
    return this
  }

  setFlashcardType(): this {
    this.testType = MaterialTypes.FLASHCARD
    return this
  }
}

/** Creates the data with which the menus and editors of the reader open. */
export const ReaderMenuParamsFactory = {
  createMenuPosition: (position: RequestedPosition = {}): MenuPosition =>
    new MenuPosition().changePosition(position),
  createParaNoteMenuParams: (fields: Partial<ParaNoteMenuParams> = {}): ParaNoteMenuParams =>
    Object.assign(new ParaNoteMenuParams(), fields),
  createEssayTaskPopupParams: (fields: Partial<EssayTaskPopupParams> = {}): EssayTaskPopupParams =>
    Object.assign(new EssayTaskPopupParams(), fields),
  createTestEditorParams: (fields: Partial<TestEditorParams> = {}): TestEditorParams =>
    Object.assign(new TestEditorParams(), fields),
}
