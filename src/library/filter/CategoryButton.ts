import type { Brand } from '@/core/constants/application/Brands'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import { getCategoryLocalizationKey } from '@/i18n/getCategoryLocalizationKey'
import { localize } from '@/i18n/LocalizationService'
import { CategoryIconLists } from '@/library/catalogue/CategoryIconLists'

/** A category of an edition as a button. */
export interface CategoryButton {
  /** As the records write it. */
  name: string
  label: string
  shortLabel: string
  icon: string
  /** By which categories are compared. */
  slug: string
  to: { name: string; params: { name: string } }
}

export const createCategoryButtons = (brand: Brand): CategoryButton[] =>
  CategoryIconLists[brand].map(({ name, icon, ...entry }) => {
    const slug = encodeStringToPath(name)
    return {
      name,
      icon,
      slug,
      // Read at each drawing: the language may change below the buttons.
      get label() {
        return getCategoryLocalizationKey(name, localize)
      },
      get shortLabel() {
        return 'shortName' in entry ? getCategoryLocalizationKey(entry.shortName, localize) : ''
      },
      to: { name: RouteNames.CATEGORY, params: { name: slug } },
    }
  })
