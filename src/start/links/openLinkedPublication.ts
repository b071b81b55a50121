import type { Router } from 'vue-router'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { documentPrefixes } from '@/data/documents/documentIds'
import { OpenPublicationService } from '@/reader/opening/OpenPublicationService'
import { openSharedCompilation } from '@/start/links/openSharedCompilation'

const logger = getLogger('AppService')

/** Pages on which the compilations must be loaded before the linked one can be found. */
const pagesNeedingCompilations: string[] = [
  RouteNames.MANAGE_ABOUT,
  RouteNames.MANAGE_PUBLICATION,
  RouteNames.PRESENT_PUBLICATION,
  RouteNames.DEVELOP_LIBRARY_SET,
  RouteNames.STUDY_CLASS,
]

/**
 * Returns the slug in the path of a page on the website. In "/master/collection/some-book/", this is "some-book".
 *
 * @param branch the name of the deployment's branch, such as "master", which can be part of the path
 */
export const findLinkedSlug = (uri: string, branch: string): string | undefined =>
  uri.split('/').find((part) => part && part !== branch && part !== 'collection')

/**
 * Opens the publication that the website has linked to with the parameter `uri`.
 *
 * @param initialPage the name of the first route, which is not in the store until its page opens
 */
export async function openLinkedPublication(
  store: AppStore,
  router: Router,
  initialPage: string,
): Promise<void> {
  const { uri } = CookieQueryParamsService.getAllParams(router)
  if (!uri) return
  // `q` can be part of the same link, but nothing reads it.
  CookieQueryParamsService.removeParams(router, ['uri', 'q'])
  const { getters, dispatch } = store
  const slug = findLinkedSlug(uri, getters['ContextStore/getBranchName'])
  if (!slug) return
  if (pagesNeedingCompilations.includes(getters['ContextStore/appState'] || initialPage)) {
    const managePublicationsState = ManagePublicationsStates.COMPILATIONS
    await dispatch('LibraryStore/reinitState', { managePublicationsState, forceRemote: false })
  }
  const publication = getters['LibraryStore/getPublicationBySlugWithFallbackById'](slug)
  if (publication?.type === PublicationTypes.COLLECTION) {
    await OpenPublicationService.openCollection({ collectionId: slug }, router)
  } else if (publication) {
    // Not awaited, so that the start does not wait until the reader has opened. With `staticRedirectFromAbout`, the
    // back button of the reader does not return to the current page.
    OpenPublicationService.openPublication({ slug, staticRedirectFromAbout: true }, router).catch((error) =>
      logger.error('The linked publication could not be opened:', error),
    )
  } else if (slug.startsWith(`${documentPrefixes.compilation}-`)) {
    void openSharedCompilation(store, router, slug)
  }
}
