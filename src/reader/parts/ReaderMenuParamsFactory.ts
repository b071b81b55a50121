import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { type EditMode, EditModes } from '@/core/constants/reader/EditModes'
import type { MaterialsRequest } from '@/data/MaterialsRequest'

interface Place {
  top?: number | null
  left?: number | null
  width?: number
}

const inPixels = (value: number): string => `${Math.max(value, 0)}px`

/** Styles that keep a menu inside the window. */
export class MenuPosition {
  top?: string
  'margin-left'?: string

  /** A `top` of null keeps the old one, a `left` of null removes it. */
  changePosition({ top, left, width = 0 }: Place): this {
    if (top !== null) this.top = top === undefined ? undefined : inPixels(top)
    if (left === null) this['margin-left'] = undefined
    else if (left !== undefined) this['margin-left'] = inPixels(Math.min(left, window.innerWidth - width))
    return this
  }

  resetPosition(): void {
    this.top = undefined
    this['margin-left'] = undefined
  }
}

/** What the editor of a material of one paragraph is opened with. */
class MaterialMenuParams {
  paragraphId = ''
  menuMode: EditMode | '' = ''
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

export class ParaNoteMenuParams extends MaterialMenuParams {
  paragraphNote: object = {}
  menuPosition = { top: '0px', 'margin-left': '0px' }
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

export class EssayTaskPopupParams extends MaterialMenuParams {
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

/** Makes what the menus and editors of a paragraph are opened with. */
export const ReaderMenuParamsFactory = {
  createMenuPosition: (place: Place = {}): MenuPosition => new MenuPosition().changePosition(place),
  createParaNoteMenuParams: (fields: Partial<ParaNoteMenuParams> = {}): ParaNoteMenuParams =>
    Object.assign(new ParaNoteMenuParams(), fields),
  createEssayTaskPopupParams: (fields: Partial<EssayTaskPopupParams> = {}): EssayTaskPopupParams =>
    Object.assign(new EssayTaskPopupParams(), fields),
  createTestEditorParams: (fields: Partial<TestEditorParams> = {}): TestEditorParams =>
    Object.assign(new TestEditorParams(), fields),
}
