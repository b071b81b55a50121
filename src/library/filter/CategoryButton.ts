import type { Brand } from '@/core/constants/application/Brands'
import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import { getCategoryLocalizationKey } from '@/i18n/getCategoryLocalizationKey'
import { localize } from '@/i18n/LocalizationService'
import { CategoryIconLists } from '@/library/catalogue/CategoryIconLists'

/** A button with which the user selects a category of the library. */
export interface CategoryButton {
  /** The name of the category in the catalogue. */
  name: string
  label: string
  /** Replaces a long label on small screens. Empty if the label is short enough. */
  shortLabel: string
  icon: string
  /** The name of the category in URLs. */
  slug: string
}

/** Creates the buttons for the categories of an edition. */
export const createCategoryButtons = (brand: Brand): CategoryButton[] =>
  CategoryIconLists[brand].map(({ name, icon, ...category }) => ({
    name,
    icon,
    slug: encodeStringToPath(name),
    // The labels are getters because the language can change while the buttons are visible.
    get label() {
      return getCategoryLocalizationKey(name, localize)
    },
    get shortLabel() {
      return 'shortName' in category ? getCategoryLocalizationKey(category.shortName, localize) : ''
    },
  }))
