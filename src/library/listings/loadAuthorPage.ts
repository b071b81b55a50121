import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { PageDataLoader } from '@/core/PageDataLoader'
import type { AppStore } from '@/core/store'
import { LibrarySearcher, type SearcherValues } from '@/library/catalogue/LibrarySearcher'
import { searcherToBuilder } from '@/library/catalogue/LibrarySearcherBuilder'
import { createNameFromSlug } from '@/library/catalogue/createNameFromSlug'
import type { PageProfile } from '@/library/listings/PageProfile'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

const { NEW, RECENT, SUGGESTED_BOOK } = LibraryCategoryKeys

/** What a page of an author or a genre shows. */
export interface ProfilePageData {
  publications: PublicationRecord[]
  searcher: LibrarySearcher
  sortStrategy: string
  profile: PageProfile
  head: { title: string; meta: { hid: string; name?: string; property?: string; content: string }[] }
}

/** Whose books a page lists. */
type ProfileFilter = Pick<SearcherValues, 'authorSlug' | 'genres'>

/** The books in their own categories alone; what was chosen on the last page of this kind stays chosen. */
export const createProfileSearcher = (
  store: AppStore,
  last: LibrarySearcher | null,
  { authorSlug, genres = last?.genres }: ProfileFilter,
): LibrarySearcher =>
  searcherToBuilder(last)
    .setState(ManagePublicationsStates.LIBRARY)
    .setLanguage(store.getters['ContextStore/currentLanguageGetter'])
    .setAuthorSlug(authorSlug)
    .setGenres(genres)
    .setCollectionIncluded(true)
    .setExcludedCategories([NEW, RECENT, SUGGESTED_BOOK])
    .build()

/** Who comes from a book of another language than the library's finds that book here, too. */
export function switchToLanguageWithBooks({ getters, commit }: AppStore, profiled: ProfileFilter): void {
  const values = { state: ManagePublicationsStates.LIBRARY, ...profiled, isCollectionIncluded: true }
  const hasBooks = (lang: string): boolean =>
    getters['LibraryStore/searchPublications'](new LibrarySearcher({ ...values, lang })).length > 0
  const language = [
    getters['ContextStore/currentLanguageGetter'],
    ...Object.keys(getters['LibraryStore/getLibraryState'].books.publicationsList),
  ].find(hasBooks)
  if (language) commit('ContextStore/setCurrentLanguage', language)
}

export async function loadAuthorPage(
  store: Parameters<PageDataLoader>[0],
  { params }: Parameters<PageDataLoader>[1],
): Promise<ProfilePageData> {
  const { getters, dispatch } = store
  const address = String(params.authorSlug ?? '')
  const findProfile = (slug: string) => dispatch('LibraryStore/getAuthorBySlug', { slug })
  const [found] = await Promise.all([
    findProfile(address),
    dispatch('LibraryStore/initState', { managePublicationsState: ManagePublicationsStates.LIBRARY }),
  ])
  const author = getters['LibraryStore/findAuthor'](address)
  const slug = author?.authorSlug || address
  const profile = slug === address ? found : await findProfile(slug)
  switchToLanguageWithBooks(store, { authorSlug: address })
  const searcher = createProfileSearcher(store, getters['LibraryStore/getAuthorSearcher'], {
    authorSlug: address,
  })
  return {
    publications: getters['LibraryStore/searchPublications'](searcher),
    searcher,
    sortStrategy: getters['ContextStore/librarySortStrategy'],
    profile: profile?._id
      ? { ...profile, imageUrl: await dispatch('LibraryStore/getAuthorImageUrl', profile.image) }
      : { name: author?.author ?? createNameFromSlug(slug) },
    // Found by the name, which only the catalogue knows.
    head: await dispatch('ContextStore/getAuthorPageHeadInfo', slug),
  }
}
