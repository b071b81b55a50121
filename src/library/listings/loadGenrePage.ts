import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { PageDataLoader } from '@/core/PageDataLoader'
import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import { createNameFromSlug } from '@/library/catalogue/createNameFromSlug'
import { applySlugLanguage } from '@/library/listings/applySlugLanguage'
import { createProfileSearcher } from '@/library/listings/createProfileSearcher'
import type { ProfilePageData } from '@/library/listings/ProfilePageData'
import { switchToLanguageWithBooks } from '@/library/listings/switchToLanguageWithBooks'

export async function loadGenrePage(
  store: Parameters<PageDataLoader>[0],
  { params }: Parameters<PageDataLoader>[1],
): Promise<ProfilePageData> {
  const { getters, dispatch } = store
  await dispatch('LibraryStore/initState', { managePublicationsState: ManagePublicationsStates.LIBRARY })
  // The slug can contain a language, which is only recognised when the catalogue is loaded. The slug of an author
  // contains none, so author pages request the profile earlier.
  const slug = applySlugLanguage(store, String(params.genreSlug ?? ''))
  switchToLanguageWithBooks(store, { genres: [slug] })
  const [profile, head] = await Promise.all([
    dispatch('LibraryStore/getGenreBySlug', { slug }),
    dispatch('ContextStore/getGenrePageHeadInfo', slug),
  ])
  const searcher = createProfileSearcher(store, getters['LibraryStore/getGenreSearcher'], { genres: [slug] })
  const publications = getters['LibraryStore/searchPublications'](searcher)
  // The URL only contains the slug of the genre, so its name is taken from a book.
  const name = publications[0]?.genres?.find((genre) => encodeStringToPath(genre) === slug)
  return {
    publications,
    searcher,
    sortStrategy: getters['ContextStore/librarySortStrategy'],
    profile: profile?._id
      ? { ...profile, imageUrl: await dispatch('LibraryStore/getGenreImageUrl', profile.image) }
      : { name: name ?? createNameFromSlug(slug) },
    head,
  }
}
