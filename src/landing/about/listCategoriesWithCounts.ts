import type { PublicationsCount } from '@/landing/about/loadAboutPage'
import { CategoryIconLists, type CategoryIconEntry } from '@/library/catalogue/CategoryIconLists'

interface CategoryWithCount extends Pick<CategoryIconEntry, 'name' | 'icon'> {
  /** The number of books. 0 if the server has not returned a valid number. */
  count: number
}

/**
 * Returns the categories of the Qor edition, which the About page shows in both editions. The names from the server
 * can be capitalised differently.
 */
export function listCategoriesWithCounts(publicationsCount: PublicationsCount): CategoryWithCount[] {
  const counts = new Map(
    Object.entries(publicationsCount).map(([name, count]) => [name.toLowerCase(), Number(count)]),
  )
  return CategoryIconLists.qor.map(({ name, icon }) => {
    const count = counts.get(name.toLowerCase()) ?? 0
    return { name, icon, count: Number.isInteger(count) && count > 0 ? count : 0 }
  })
}
