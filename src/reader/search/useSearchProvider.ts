import { onBeforeUnmount } from 'vue'
import { useRouter } from 'vue-router'
import { AssetsManager } from '@/assets/AssetsManager'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { CoverSizes } from '@/core/constants/files/CoverSizes'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { hasStoreModule } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { ShortenerService } from '@/data/ShortenerService'
import { GoogleAnalyticsUtils } from '@/platform/analytics/GoogleAnalyticsUtils'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import { SearchOpenParametersBuilder } from '@/reader/search/SearchOpenParametersBuilder'
import { buildTextLink } from '@/reader/text/buildTextLink'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import type { SearchProvider } from '@/search/SearchElementProps'

const logger = getLogger('Search')

function parseRange(text = ''): InTextRangeLocator | null {
  const locator = deserialize(text)
  return locator instanceof InTextRangeLocator ? locator : null
}

/** Provides the search page with covers and links, and opens its results in the reader. */
export function useSearchProvider(): SearchProvider & { loadCatalogue(): Promise<void> } {
  const store = useAppStore()
  const { getters } = store
  const router = useRouter()
  /** Resolves when the catalogue is loaded, or when loading it has failed. */
  const catalogue = PromiseUtils.createDeferred()
  // If the page closes before anything waits for the catalogue, the browser must not report an unhandled rejection.
  catalogue.promise.catch(() => undefined)

  onBeforeUnmount(() => catalogue.reject(new Error('reject load library promise on destroy')))

  return {
    async loadCatalogue() {
      try {
        await store.dispatch('LibraryStore/initState', {
          managePublicationsState: ManagePublicationsStates.LIBRARY,
        })
      } catch (error) {
        logger.error(`Get error on load library for search page error: ${error}`)
      }
      catalogue.resolve()
    },

    async getCoverPath(publicationId) {
      try {
        await catalogue.promise
        const record = getters['LibraryStore/getPublicationById'](publicationId)
        if (!record) return undefined
        const { id, cover, assetsSource = AssetSources.REMOTE } = record
        return await AssetsManager.buildBookCoverPath(id, cover, CoverSizes.SMALL, assetsSource)
      } catch (error) {
        logger.info(`The cover of ${publicationId} could not be loaded: ${error}`)
        return undefined
      }
    },

    async openPublication(hit, locator, query, searchNavigation) {
      const { publicationId: bookId, bookMeta } = hit
      try {
        GoogleAnalyticsUtils.trackEvent('advancedSearch', 'openBook', bookMeta?.title)
        const parameters = SearchOpenParametersBuilder.buildOpenParameters(hit, locator, query, true)
        store.commit('ContextStore/setIsFromSearchShown', true)
        await store.dispatch('SwContextStore/setOpenedPublicationId', bookId)
        await PublicationNavigateLogicService.openPublication(store, router, parameters)
        // The module is loaded with the reader, so it is missing if the reader could not be opened.
        if (!hasStoreModule(store, 'BookStore')) return
        await store.dispatch('BookStore/initSearchNavigation', { bookId, searchNavigation })
      } catch (error) {
        logger.error(`The search result could not be opened: ${error}`)
      }
    },

    /** Returns the long link if it cannot be shortened. */
    async getShortenLink({ shouldGeneratePubLink, locator, bookId = '', sourceUrl }) {
      let link = sourceUrl
      try {
        if (shouldGeneratePubLink) {
          link = buildTextLink({
            clientUrl: getters['ContextStore/getClientReaderUrl'],
            identifier: getters['LibraryStore/getPublicationSlugById'](bookId) || bookId,
            locator: parseRange(locator),
            userId: getters['UserStore/getPublicUserId'],
            brand: getters['ContextStore/brand'],
          })
        }
        const shortenQueryParamsOnly = true
        return link && (await ShortenerService.getShortUrl(link, shortenQueryParamsOnly))
      } catch (error) {
        logger.error(`No short link: ${error}`)
        return link
      }
    },
  }
}
