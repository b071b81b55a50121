import { delay, isPlainObject } from 'es-toolkit'
import { Brands } from '@/core/constants/application/Brands'
import { firstScreen } from '@/core/firstScreen'
import type { AppStore } from '@/core/store'
import { openPreview, type LoadReaderStores } from '@/landing/preview/openPreview'
import { PublicationsRequestService } from '@/library/PublicationsRequestService'

/** The number of publications in each category, as the server returns it. */
export type PublicationsCount = Record<string, unknown>

export interface AboutPageData {
  /** The page appears even if this promise is still pending. It is never rejected. */
  countsPromise: Promise<PublicationsCount>
  loadReaderStores: LoadReaderStores
}

/** The longest time that the page waits for its data. */
const MAX_WAIT_MS = 1000

/** Returns an empty object in the Vorla edition, where the page shows the categories without numbers. */
async function fetchPublicationsCount({ getters }: AppStore): Promise<PublicationsCount> {
  if (getters['ContextStore/brand'] !== Brands.QOR) return {}
  const response = await PublicationsRequestService.fetchPublicationsCountByCategories()
  return isPlainObject(response?.data) ? response.data : {}
}

/**
 * Loads the data of the About page. If this is the first page that the user opens, it appears immediately. Otherwise,
 * it waits for its data for at most a second.
 */
export async function loadAboutPage(
  store: AppStore,
  loadReaderStores: LoadReaderStores,
): Promise<AboutPageData> {
  const isFirstPage = !store.getters['ContextStore/getIsDefaultLayoutInitiated']
  // The request waits for the first screen, because it loads code that the first screen does not need.
  const countsPromise = firstScreen.promise.then(() => fetchPublicationsCount(store))
  if (!isFirstPage) {
    const loading = Promise.all([countsPromise, openPreview(store, loadReaderStores)])
    await Promise.race([loading, delay(MAX_WAIT_MS)])
  }
  return { countsPromise, loadReaderStores }
}
