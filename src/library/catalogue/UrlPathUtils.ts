import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import { addTrailingSlash } from '@/core/utilities/addTrailingSlash'
import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import { parseAudioLink } from '@/core/utilities/parseAudioLink'
import type { PublicationFields } from '@/library/records/PublicationFields'

type CategoryFields = Pick<PublicationFields, 'language' | 'category' | 'bookCategory'>

/** Appends a language code, except for English: "drama" becomes "drama_de". */
const appendLanguageCode = (name: string, language = 'en'): string =>
  language === 'en' ? name : `${name}_${language}`

/** Returns the category of a publication as it appears in URLs, such as "short-stories" or "short-stories_de". */
function getCategoryName(publication: CategoryFields, preferBookCategory = false): string {
  const { language = 'en', category, bookCategory } = publication
  const name = (preferBookCategory && bookCategory) || category || LibraryCategoryKeys.UNKNOWN
  return encodeStringToPath(appendLanguageCode(language === 'en' ? name.trim() : name, language))
}

/** Creates and parses parts of URLs. */
export const UrlPathUtils = {
  encodeStringToPath,
  getCategoryName,
  createCategoryUrl: (publication: CategoryFields): string => `category/${getCategoryName(publication)}`,
  getGenreName: ({ language }: Pick<PublicationFields, 'language'>, genre: string): string =>
    appendLanguageCode(encodeStringToPath(genre), language),

  addTrailingSlash,
  parseAudioLink,
}
