import { LookupCategoryNames, type LookupCategoryName } from '@/core/constants/materials/LookupCategoryNames'
import { LookupTabIds, type LookupTabId } from '@/core/constants/materials/LookupTabIds'

interface DictionaryCategory {
  /** Each device uses the same id. Otherwise two devices would create the category twice. */
  id: number
  name: LookupCategoryName
  color: string
  nightColor?: string
}

/** The categories for notes that the user creates in the dictionary popup, by tab. */
export const dictionaryCategories: Record<LookupTabId, DictionaryCategory> = {
  [LookupTabIds.EXPLORE]: {
    id: 9001,
    name: LookupCategoryNames.EXPLORE_CATEGORY_NAME,
    color: '#ffcdd2',
    nightColor: '#9a3741',
  },
  [LookupTabIds.DICTIONARY]: {
    id: 9002,
    name: LookupCategoryNames.DEFINITION_CATEGORY_NAME,
    color: '#ffcdd2',
    nightColor: '#9a3741',
  },
  [LookupTabIds.WIKI]: { id: 9003, name: LookupCategoryNames.WIKI_CATEGORY_NAME, color: '#bdbdbd' },
  [LookupTabIds.TRANSLATOR]: {
    id: 9004,
    name: LookupCategoryNames.TRANSLATOR_CATEGORY_NAME,
    color: '#cae2ff',
    nightColor: '#3d4c80',
  },
}

const ids = Object.values(dictionaryCategories).map(({ id }) => id)

/** Compares the ids, because a category of the user can have the same name. */
export const isDictionaryCategory = ({ id }: { id: number }): boolean => ids.includes(id)
