import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import type { PublicationFields } from '@/library/records/PublicationFields'

type Categorised = Pick<PublicationFields, 'language' | 'category' | 'bookCategory'>

/** English names stand alone, all others carry their language. */
const localise = (name: string, language = 'en'): string => (language === 'en' ? name : `${name}_${language}`)

function getCategoryName(publication: Categorised, preferBookCategory = false): string {
  const { language = 'en', category, bookCategory } = publication
  const name = (preferBookCategory && bookCategory) || category || LibraryCategoryKeys.UNKNOWN
  return encodeStringToPath(localise(language === 'en' ? name.trim() : name, language))
}

function splitPath(address: string): { path: string; rest: string } {
  const end = address.search(/[?#]/)
  return end < 0 ? { path: address, rest: '' } : { path: address.slice(0, end), rest: address.slice(end) }
}

/** Names of categories and genres as they stand in addresses, and the other way round for audio files. */
export const UrlPathUtils = {
  encodeStringToPath,
  getCategoryName,
  createCategoryUrl: (publication: Categorised): string => `category/${getCategoryName(publication)}`,
  getGenreName: ({ language }: Pick<PublicationFields, 'language'>, genre: string): string =>
    localise(encodeStringToPath(genre), language),

  /** Not after a file name with an extension. */
  addTrailingSlash(address: string): string {
    const { path, rest } = splitPath(address)
    return /\/$|\.[^./]+$/.test(path) ? address : `${path}/${rest}`
  },

  parseAudioLink(address: string): { fileHash: string; publicationId: string; audioExt: string } {
    const segments = splitPath(address).path.split('/').filter(Boolean)
    const fileHash = segments.at(-1) ?? ''
    return { fileHash, publicationId: segments.at(-2) ?? '', audioExt: fileHash.split('.').pop() ?? '' }
  },
}
