import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { PageDataLoader } from '@/core/PageDataLoader'
import { createNameFromSlug } from '@/library/catalogue/createNameFromSlug'
import { createProfileSearcher } from '@/library/listings/createProfileSearcher'
import type { ProfilePageData } from '@/library/listings/ProfilePageData'
import { switchToLanguageWithBooks } from '@/library/listings/switchToLanguageWithBooks'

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
  // Some links contain a slug that was made from the author's name. The profile can only be loaded with the real slug,
  // but a search finds the books with both.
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
