import type { PublicationsCount } from '@/landing/about/loadAboutPage'
import { CategoryIconLists, type CategoryIconEntry } from '@/library/catalogue/CategoryIconLists'

interface CountedCategory extends Pick<CategoryIconEntry, 'name' | 'icon'> {
  /** 0 where nobody has counted. */
  count: number
}

/** The first edition's categories, in every edition; the server writes their names in letters of any case. */
export function listCategoriesWithCounts(publicationsCount: PublicationsCount): CountedCategory[] {
  const counts = new Map(
    Object.entries(publicationsCount).map(([name, count]) => [name.toLowerCase(), Number(count)]),
  )
  return CategoryIconLists.qor.map(({ name, icon }) => {
    const count = counts.get(name.toLowerCase()) ?? 0
    return { name, icon, count: Number.isInteger(count) && count > 0 ? count : 0 }
  })
}
