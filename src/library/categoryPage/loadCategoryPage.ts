import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { getLogger } from '@/core/logging/Logger'
import type { PageDataLoader } from '@/core/PageDataLoader'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { searcherToBuilder } from '@/library/catalogue/LibrarySearcherBuilder'
import { applySlugLanguage } from '@/library/listings/applySlugLanguage'
import { loadCatalogue } from '@/library/page/loadCatalogue'

export interface CategoryPageData {
  /** The slug of the category, without a language. */
  category: string
  searcher: LibrarySearcher
  head: {
    meta: { hid: string; name?: string; property?: string; content: string }[]
    link: { hid: string; rel: 'canonical'; href: string }[]
  }
}

const logger = getLogger('category_name')

export async function loadCategoryPage(
  store: Parameters<PageDataLoader>[0],
  { params }: Parameters<PageDataLoader>[1],
): Promise<CategoryPageData> {
  const { getters } = store
  const slugInUrl = String(params.name ?? '')
  logger.info(`start load publications for category: ${slugInUrl}`)
  const [head] = await Promise.all([
    store.dispatch('ContextStore/getCategoryPageHeadInfo', slugInUrl),
    loadCatalogue(store),
  ])
  const category = applySlugLanguage(store, slugInUrl)
  const previousPage = getters['ContextStore/getPreviousRoute']?.name
  const isFromLibrary =
    previousPage === RouteNames.MANAGE_PUBLICATION || previousPage === RouteNames.MANAGE_PUBLICATION_LANGUAGE
  // Keeps the filters of the library if the user comes from there, or else those of the last category page.
  const previousSearcher = isFromLibrary
    ? getters['LibraryStore/getLibrarySearcher']
    : getters['LibraryStore/getCategorySearcher']
  const searcher = searcherToBuilder(previousSearcher)
    .setState(ManagePublicationsStates.LIBRARY)
    .setLanguage(getters['ContextStore/currentLanguageGetter'])
    .setCategories([category])
    .build()
  store.commit('LibraryStore/setCategorySearcher', searcher)
  return { category, searcher, head }
}
