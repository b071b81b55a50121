import { type MaterialPosition, MaterialPositions } from '@/core/constants/materials/MaterialPositions'
import { MaterialTypes, type MaterialType } from '@/core/constants/materials/MaterialTypes'
import type { BookMaterials } from '@/materials/study/BookMaterials'
import type { ParagraphMaterialView } from '@/materials/study/ParagraphMaterialView'
import { createLookup } from '@/reader/publication/createLookup'

/** The tiles of each paragraph, in the order in which they are shown. */
export type TilesByParaId = Record<string, ParagraphMaterialView[]>

export interface StudyState {
  /** The materials of each book that was loaded, by book id. */
  materials: Record<string, BookMaterials>
  beforeParaMaterials: TilesByParaId
  afterParaMaterials: TilesByParaId
  /** The open book, whose tiles are shown, and the number of its paragraphs. `bookId` is empty if no book is open. */
  tiledBook: { bookId: string; paraNum: number }
  /** The book whose study materials could not be loaded and will be requested again. Otherwise empty. */
  lostBookId: string
  /** Questions of the assessment. Nothing adds any, so the list is always empty. */
  vocabularyQuestions: { _id: string }[]
  /** The usual height of a tile, in px. The application does not need it at present. */
  materialHeightsByType: Partial<Record<MaterialType, number>>
}

export const getHeightByTypeMap = (): StudyState['materialHeightsByType'] => ({
  [MaterialTypes.PARA_NOTE]: 67,
  [MaterialTypes.QUIZ]: 156,
  [MaterialTypes.ESSAY_TASK]: 156,
  [MaterialTypes.ESSAY]: 156,
  [MaterialTypes.FLASHCARD]: 156,
  [MaterialTypes.PARA_SUMMARY]: 44,
})

/** Returns the field of the state that contains the tiles with this position. */
export const getStateMaterialPositionByPosition = (
  position: MaterialPosition | undefined,
): 'beforeParaMaterials' | 'afterParaMaterials' =>
  position === MaterialPositions.BEFORE_PARAGRAPH ? 'beforeParaMaterials' : 'afterParaMaterials'

export const createEmptyTiledBook = (): StudyState['tiledBook'] => ({ bookId: '', paraNum: 0 })

export const createStudyState = (): StudyState => ({
  materials: createLookup(),
  beforeParaMaterials: createLookup(),
  afterParaMaterials: createLookup(),
  tiledBook: createEmptyTiledBook(),
  lostBookId: '',
  vocabularyQuestions: [],
  materialHeightsByType: getHeightByTypeMap(),
})
