import { type MaterialPosition, MaterialPositions } from '@/core/constants/materials/MaterialPositions'
import { MaterialTypes, type MaterialType } from '@/core/constants/materials/MaterialTypes'
import type { BookMaterials } from '@/materials/study/BookMaterials'
import type { ParagraphMaterialView } from '@/materials/study/ParagraphMaterialView'
import { createLookup } from '@/reader/publication/createLookup'

/** By paragraph, in the order in which they are drawn. */
export type TilesByParaId = Record<string, ParagraphMaterialView[]>

export interface StudyState {
  /** By book. */
  materials: Record<string, BookMaterials>
  beforeParaMaterials: TilesByParaId
  afterParaMaterials: TilesByParaId
  /** The book whose tiles are shown; empty when no book is open. */
  tiledBook: { bookId: string; paraNum: number }
  /** Its study materials did not come, and are asked for again. */
  lostBookId: string
  vocabularyQuestions: { _id: string }[]
  /** In px; what a tile takes at least. */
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
