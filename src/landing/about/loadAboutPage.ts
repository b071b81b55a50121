import { delay, isPlainObject } from 'es-toolkit'
import { Brands } from '@/core/constants/application/Brands'
import { firstScreen } from '@/core/firstScreen'
import type { AppStore } from '@/core/store'
import { openPreview, type LoadReaderStores } from '@/landing/preview/openPreview'
import { PublicationsRequestService } from '@/library/PublicationsRequestService'

export type PublicationsCount = Record<string, unknown>

export interface AboutPageData {
  /** May still be on its way when the page appears; never fails. */
  countsPromise: Promise<PublicationsCount>
  loadReaderStores: LoadReaderStores
}

/** In ms. */
const PATIENCE = 1000

async function countPublications({ getters }: AppStore): Promise<PublicationsCount> {
  if (getters['ContextStore/brand'] !== Brands.QOR) return {}
  const response = await PublicationsRequestService.fetchPublicationsCountByCategories()
  return isPlainObject(response?.data) ? response.data : {}
}

/** Whoever comes from outside sees the page at once; from another page it may as well come whole. */
export async function loadAboutPage(store: AppStore, loadReader: LoadReaderStores): Promise<AboutPageData> {
  const isFirstPage = !store.getters['ContextStore/getIsDefaultLayoutInitiated']
  // A request would fetch more code, which has to wait as well.
  const counting = firstScreen.promise.then(() => countPublications(store))
  if (!isFirstPage) {
    await Promise.race([Promise.all([counting, openPreview(store, loadReader)]), delay(PATIENCE)])
  }
  return { countsPromise: counting, loadReaderStores: loadReader }
}
