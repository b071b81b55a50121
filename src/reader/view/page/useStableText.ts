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

/** What happens each time the text has come to rest at its place. */
export function useStableText(report: (text: StableEventData) => void, startSelection: () => void) {
  const store = useAppStore()
  const { getters } = store
  const router = useRouter()
  /** No controls over a text that still moves. */
  const isToolbarHidden = ref(true)
  /** The margin has nothing to show before the user's materials are there. */
  const isMarginShown = ref(false)
  let hasAskedOthers = false
  let loading: Promise<void> | undefined

  const isCompilation = (): boolean => getters['PublicationStore/isCompilationOpen']

  async function warnOfRestrictions(): Promise<void> {
    if (getters['ContextStore/inIframe']) return
    const { indexDB } = await FeatureDetectorService.getDetections()
    if (indexDB) return
    const text = localize('App.restrict.info')
    await store.dispatch('ManagePopupStore/openToaster', { text })
  }

  const stayHere = (): void => void store.dispatch('ProgressStore/stopLoadReadingPosition')

  /** The reader goes on where the same book was read last, on whatever device that was. */
  async function followOtherDevice(): Promise<void> {
    if (getters['UserStore/isGuestUser'] || !getters['ContextStore/isOnline'] || isCompilation()) {
      stayHere()
      return
    }
    const stopWatching = watchUserInput(stayHere)
    const position = await store.dispatch('ProgressStore/loadReadingPosition').finally(stopWatching)
    if (!position.hasRemoteUpdate) return
    const { paraId: paragraphId, requiredLocator } = position
    await PublicationNavigateLogicService.openPublication(store, router, { paragraphId, requiredLocator })
  }

  async function loadMaterials(): Promise<void> {
    const bookId = getters['OpenParameterStore/getPublicationId']
    if (!bookId || isCompilation() || !getters['PublicationStore/getMeta'](bookId)) return
    try {
      await PublicationLogicService.loadUserMaterials(store)
      await store.dispatch('RecentBookStore/updateRecentBookItems', { bookId })
    } catch (error) {
      logger.fatal('get error on open book:', error)
    }
  }

  // An updated text has other paragraph numbers, by which the marks go.
  watch(
    () => getters['OpenParameterStore/getReloadRequest'],
    () => (loading = undefined),
  )

  async function handleStableText(text: StableEventData): Promise<void> {
    report(text)
    store.commit('ContextStore/setIsMetaBlockInViewport', text.isMetaBlockInViewport)
    store.commit('ContextStore/setIsStableContent', true)
    startSelection()
    store.commit('PublicationStore/setIsShownTextSelection', !isCompilation())
    isToolbarHidden.value = false
    void restoreScrubber(store)
    await warnOfRestrictions()
    store.commit('PublicationStore/setIsFABDisabled', false)
    // Nobody waits for the answer.
    if (!hasAskedOthers) void followOtherDevice()
    hasAskedOthers = true
    loading ??= loadMaterials()
    await loading
    isMarginShown.value = true
    store.commit('ContextStore/setIsScrolling', false)
    store.commit('PublicationStore/setIsScrollStabled', true)
  }

  return { isToolbarHidden, isMarginShown, handleStableText }
}
