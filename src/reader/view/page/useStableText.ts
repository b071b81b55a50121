import { ref, watch } from 'vue'
import { useRouter } from 'vue-router'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { localize } from '@/i18n/LocalizationService'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'
import { PublicationLogicService } from '@/reader/following/PublicationLogicService'
import { restoreScrubber } from '@/reader/following/restoreScrubber'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import type { StableEventData } from '@/reader/publication/events/ScrollEvent'
import { watchUserInput } from '@/reader/publication/scrolling/watchUserInput'

const logger = getLogger('PresentPublication')

/**
 * Returns `handleStableText`, which must be called each time the text is stable: first when the publication has opened,
 * and again after each move to another position. It shows the controls. The first time, it also opens a newer reading
 * position from another device, and loads the user's notes and bookmarks.
 */
export function useStableText(emitStable: (text: StableEventData) => void, enableSelection: () => void) {
  const store = useAppStore()
  const { getters } = store
  const router = useRouter()
  /** True until the text is stable, so that no toolbar appears over moving text. */
  const isToolbarHidden = ref(true)
  /** True after the first attempt to load the user's notes and bookmarks, even if it has failed. */
  const areMaterialsLoaded = ref(false)
  let hasCheckedOtherDevices = false
  /** Undefined until the materials are loaded for the first time, and after the publication was loaded again. */
  let materialsLoading: Promise<void> | undefined

  const getPublicationId = (): string => getters['OpenParameterStore/getPublicationId']
  const isCompilation = (): boolean => getters['PublicationStore/isCompilationOpen']

  /** Tells the user that some functions are missing if the browser has no IndexedDB. */
  async function warnWithoutIndexedDb(): Promise<void> {
    if (getters['ContextStore/inIframe']) return
    const { indexDB } = await FeatureDetectorService.getDetections()
    if (indexDB) return
    const text = localize('App.restrict.info')
    await store.dispatch('ManagePopupStore/openToaster', { text })
  }

  const cancelPositionLoading = (): void => void store.dispatch('ProgressStore/stopLoadReadingPosition')

  /** If the user has continued reading on another device, opens the position that they have reached there. */
  async function openNewerPosition(): Promise<void> {
    if (getters['UserStore/isGuestUser'] || !getters['ContextStore/isOnline'] || isCompilation()) {
      // Nothing is being loaded yet. But `ProgressStore` waits for this before it saves the new reading position.
      cancelPositionLoading()
      return
    }
    const publicationId = getPublicationId()
    // If the user scrolls or clicks before the position is loaded, the text must not move to another position.
    const stopWatching = watchUserInput(cancelPositionLoading)
    const position = await store.dispatch('ProgressStore/loadReadingPosition').finally(stopWatching)
    // With the browser's Back button, the user can have opened another book, whose position must not change.
    if (!position.hasRemoteUpdate || getPublicationId() !== publicationId) return
    const { paraId: paragraphId, requiredLocator } = position
    await PublicationNavigateLogicService.openPublication(store, router, { paragraphId, requiredLocator })
  }

  async function loadMaterials(): Promise<void> {
    const bookId = getPublicationId()
    if (!bookId || isCompilation() || !getters['PublicationStore/getMeta'](bookId)) return
    try {
      await PublicationLogicService.loadUserMaterials(store)
      await store.dispatch('RecentBookStore/updateRecentBookItems', { bookId })
    } catch (error) {
      logger.fatal('get error on open book:', error)
    }
  }

  // In an updated text, paragraphs can have other numbers. The materials must then be loaded for the new numbers.
  watch(
    () => getters['OpenParameterStore/getReloadRequest'],
    () => (materialsLoading = undefined),
  )

  async function handleStableText(text: StableEventData): Promise<void> {
    emitStable(text)
    store.commit('ContextStore/setIsMetaBlockInViewport', text.isMetaBlockInViewport)
    store.commit('ContextStore/setIsStableContent', true)
    enableSelection()
    store.commit('PublicationStore/setIsShownTextSelection', !isCompilation())
    isToolbarHidden.value = false
    void restoreScrubber(store)
    await warnWithoutIndexedDb()
    store.commit('PublicationStore/setIsFABDisabled', false)
    // Not awaited, because the response can take a long time.
    if (!hasCheckedOtherDevices) void openNewerPosition()
    hasCheckedOtherDevices = true
    materialsLoading ??= loadMaterials()
    await materialsLoading
    areMaterialsLoaded.value = true
    store.commit('ContextStore/setIsScrolling', false)
    store.commit('PublicationStore/setIsScrollStabled', true)
  }

  return { isToolbarHidden, areMaterialsLoaded, handleStableText }
}
