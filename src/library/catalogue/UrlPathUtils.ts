import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import { addTrailingSlash } from '@/core/utilities/addTrailingSlash'
import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import { parseAudioLink } from '@/core/utilities/parseAudioLink'
import type { PublicationFields } from '@/library/records/PublicationFields'

type Categorised = Pick<PublicationFields, 'language' | 'category' | 'bookCategory'>

/** English names stand alone, all others carry their language. */
const localise = (name: string, language = 'en'): string => (language === 'en' ? name : `${name}_${language}`)

function getCategoryName(publication: Categorised, preferBookCategory = false): string {
  const { language = 'en', category, bookCategory } = publication
  const name = (preferBookCategory && bookCategory) || category || LibraryCategoryKeys.UNKNOWN
  return encodeStringToPath(localise(language === 'en' ? name.trim() : name, language))
}

/** Names of categories and genres as they stand in addresses, and the other way round for audio files. */
export const UrlPathUtils = {
  encodeStringToPath,
  getCategoryName,
  createCategoryUrl: (publication: Categorised): string => `category/${getCategoryName(publication)}`,
  getGenreName: ({ language }: Pick<PublicationFields, 'language'>, genre: string): string =>
    localise(encodeStringToPath(genre), language),

  addTrailingSlash,
  parseAudioLink,
}
