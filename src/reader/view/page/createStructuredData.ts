import { AppConstants } from '@/core/constants/AppConstants'
import { Brands } from '@/core/constants/application/Brands'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import type { ReadStore } from '@/core/readerStore'
import { pathJoin } from '@/core/utilities/pathJoin'
import type { PublicationMeta } from '@/library/records/PublicationMeta'

/** Returns the description of a book for search engines, or undefined for other publications. */
export function createStructuredData(
  store: ReadStore,
  meta: PublicationMeta | null,
  imageUrl: string,
): object | undefined {
  if (meta?.type !== PublicationTypes.BOOK) return undefined
  const url = new URL(store.getters['ContextStore/getClientReaderUrl'])
  url.pathname = pathJoin([url.pathname, meta.id])
  return {
    '@context': 'https://schema.org',
    '@type': 'Book',
    name: meta.name,
    description: meta.description,
    // In capitals on purpose, although schema.org writes "url".
    URL: `${url.href}/`,
    genre: meta.category,
    numberOfPages: Math.ceil((meta.wordsCount ?? 0) / AppConstants.AVERAGE_PAGE_WORDS_COUNT),
    image: imageUrl,
    author: { '@type': 'Person', name: meta.author },
    inLanguage: {
      '@type': 'Language',
      name: store.getters['ContextStore/getSupportedLanguageByCode'](meta.language ?? ''),
      alternateName: meta.language,
    },
    isFamilyFriendly: true,
    ...(store.getters['ContextStore/brand'] === Brands.QOR && { educationalLevel: meta.difficulty }),
  }
}
