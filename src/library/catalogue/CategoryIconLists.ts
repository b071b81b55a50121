import { Brands, type Brand } from '@/core/constants/application/Brands'
import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import type { CategoryIconName } from '@/controls/icons/icons'

export interface CategoryIconEntry {
  /** The name that the records of the catalogue contain. */
  name: string
  icon: CategoryIconName
  /** Replaces the name on narrow buttons. */
  shortName?: string
}

/** The categories of each edition, in the order in which the edition shows them. */
export const CategoryIconLists: Readonly<Record<Brand, readonly CategoryIconEntry[]>> = {
  [Brands.QOR]: [
    { name: LibraryCategoryKeys.NEW, icon: 'ico-new' },
    { name: 'Children', icon: 'ico-children' },
    { name: 'Short Stories', icon: 'ico-short-stories', shortName: 'Short' },
    { name: 'Novels', icon: 'ico-novels' },
    { name: 'Drama', icon: 'ico-drama' },
    { name: 'Verse', icon: 'ico-verse' },
    { name: 'Ideas', icon: 'ico-ideas' },
    { name: 'History', icon: 'ico-history' },
    { name: 'Science', icon: 'ico-science' },
    { name: 'Religion', icon: 'ico-religion' },
  ],
  [Brands.VORLA]: [
    { name: 'Hindu', icon: 'ico-hindu' },
    { name: 'Zoroastrian', icon: 'ico-zoroastrian' },
    { name: 'Judaism', icon: 'ico-judaism' },
    { name: 'Jainism', icon: 'ico-jainism' },
    { name: 'Confucian', icon: 'ico-confucian' },
    { name: 'Buddhist', icon: 'ico-buddhist' },
    { name: 'Tao', icon: 'ico-tao' },
    { name: 'Christian', icon: 'ico-christian' },
    { name: 'Islam', icon: 'ico-islam' },
    { name: 'Bahá’í', icon: 'ico-bahai' },
  ],
}
