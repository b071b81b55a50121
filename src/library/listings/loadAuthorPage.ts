import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { PageDataLoader } from '@/core/PageDataLoader'
import type { AppStore } from '@/core/store'
import { createNameFromSlug } from '@/library/catalogue/createNameFromSlug'
import { LibrarySearcher, type SearcherValues } from '@/library/catalogue/LibrarySearcher'
import { searcherToBuilder } from '@/library/catalogue/LibrarySearcherBuilder'
import type { PageProfile } from '@/library/listings/PageProfile'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

const { NEW, RECENT, SUGGESTED_BOOK } = LibraryCategoryKeys

/** The data of an author page or a genre page. */
export interface ProfilePageData {
  publications: PublicationRecord[]
  searcher: LibrarySearcher
  sortStrategy: string
  profile: PageProfile
  head: { title: string; meta: { hid: string; name?: string; property?: string; content: string }[] }
}

/** Selects the books of an author or a genre. */
type ProfileFilter = Pick<SearcherValues, 'authorSlug' | 'genres'>

/**
 * Creates the searcher of an author page or a genre page. It keeps the filters that the user selected on the last page
 * of this kind. It leaves out new, recent and suggested books, which are only copies of books in other categories.
 */
export const createProfileSearcher = (
  store: AppStore,
  lastSearcher: LibrarySearcher | null,
  { authorSlug, genres = lastSearcher?.genres }: ProfileFilter,
): LibrarySearcher =>
  searcherToBuilder(lastSearcher)
    .setState(ManagePublicationsStates.LIBRARY)
    .setLanguage(store.getters['ContextStore/currentLanguageGetter'])
    .setAuthorSlug(authorSlug)
    .setGenres(genres)
    .setCollectionIncluded(true)
    .setExcludedCategories([NEW, RECENT, SUGGESTED_BOOK])
    .build()

/**
 * Switches to another language if the author or genre has no books in the current one. Otherwise, users who come from a
 * book in another language would not find it on the page.
 */
export function switchToLanguageWithBooks({ getters, commit }: AppStore, filter: ProfileFilter): void {
  const values = { state: ManagePublicationsStates.LIBRARY, ...filter, isCollectionIncluded: true }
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
  const slugInUrl = String(params.authorSlug ?? '')
  const loadProfile = (slug: string) => dispatch('LibraryStore/getAuthorBySlug', { slug })
  const [profileOfUrl] = await Promise.all([
    loadProfile(slugInUrl),
    dispatch('LibraryStore/initState', { managePublicationsState: ManagePublicationsStates.LIBRARY }),
  ])
  // Some links contain a slug that was made from the author's name. The profile can only be loaded with the real slug.
  const author = getters['LibraryStore/findAuthor'](slugInUrl)
  const slug = author?.authorSlug || slugInUrl
  const profile = slug === slugInUrl ? profileOfUrl : await loadProfile(slug)
  switchToLanguageWithBooks(store, { authorSlug: slugInUrl })
  const searcher = createProfileSearcher(store, getters['LibraryStore/getAuthorSearcher'], {
    authorSlug: slugInUrl,
  })
  return {
    publications: getters['LibraryStore/searchPublications'](searcher),
    searcher,
    sortStrategy: getters['ContextStore/librarySortStrategy'],
    profile: profile?._id
      ? { ...profile, imageUrl: await dispatch('LibraryStore/getAuthorImageUrl', profile.image) }
      : { name: author?.author ?? createNameFromSlug(slug) },
    // Not requested earlier, because it needs the author's name from the catalogue.
    head: await dispatch('ContextStore/getAuthorPageHeadInfo', slug),
  }
}
