import type { CategoryIconName } from '@/controls/icons/icons'
import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import { CategoryIconLists } from '@/library/catalogue/CategoryIconLists'

const toKey = (name: string): string => name.trim().toLowerCase()

const icons = new Map(
  Object.values(CategoryIconLists)
    .flat()
    .map(({ name, icon }) => [toKey(name), icon]),
)

/** The icon of a category, whichever edition it belongs to. */
export function getCategoryIcon(category: string): CategoryIconName | undefined {
  const key = toKey(category)
  return icons.get(key === toKey(LibraryCategoryKeys.SUGGESTED_BOOK) ? LibraryCategoryKeys.NEW : key)
}
