import type { CategoryIconName } from '@/controls/icons/icons'
import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import { CategoryIconLists } from '@/library/catalogue/CategoryIconLists'

const toKey = (name: string): string => name.trim().toLowerCase()

const iconsByCategory = new Map(
  Object.values(CategoryIconLists)
    .flat()
    .map(({ name, icon }) => [toKey(name), icon]),
)

/** Returns the icon of a category, whose name can be from any edition. Suggested books have the icon of new books. */
export function getCategoryIcon(category: string): CategoryIconName | undefined {
  const key = toKey(category)
  return iconsByCategory.get(
    key === toKey(LibraryCategoryKeys.SUGGESTED_BOOK) ? LibraryCategoryKeys.NEW : key,
  )
}
