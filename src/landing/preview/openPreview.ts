import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { ScrollingModes } from '@/core/constants/reader/ScrollingModes'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore as ReaderStore } from '@/core/readerStore'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { hasStoreModule, type AppStore } from '@/core/store'
import { READER_SETTINGS } from '@/reader/publication/settings/saveSettings'

/** Loads the store modules of the reader. Pages with a preview load them only when they show it. */
export type LoadReaderStores = (store: AppStore) => Promise<ReaderStore>

/**
 * "unknownBook" if the catalogue does not contain the book. Undefined if the preview could not be opened for another
 * reason, for example offline.
 */
type OpeningResult = 'open' | 'unknownBook' | undefined

interface OpeningPreview {
  isCanceled: boolean
  result: Promise<OpeningResult>
}

const logger = getLogger('BookPreview')

/** The preview that is being opened. There is only one at a time, because all use the same store modules. */
let currentOpening: OpeningPreview | undefined

/** Returns whether the store modules of the reader contain the configured preview. */
export function isPreviewOpen(store: AppStore): boolean {
  if (!hasStoreModule(store, 'OpenParameterStore') || !hasStoreModule(store, 'PublicationStore')) return false
  const { getters } = store
  return (
    getters['OpenParameterStore/isPreviewMode'] &&
    getters['OpenParameterStore/getSlug'] === getters['ContextStore/getPreviewConfig'].slug &&
    // True when the preview has been opened completely.
    getters['PublicationStore/isApplyAllParams']
  )
}

/**
 * Applies the user's reading settings to the preview. If the user has never selected a scrolling mode, the text follows
 * the narration line by line. The preview can open before this has finished.
 */
async function applyReadingSettings(store: ReaderStore, publicationId: string): Promise<void> {
  const scrollingMode = ScrollingModes.EACH_LINE
  await store.dispatch('ReadingSettingsStore/initDefaultPublicationSettings', {
    publicationId,
    scrollingMode,
  })
  // The configuration contains a default for this setting, which replaces the mode above. So the mode is set again,
  // unless the user has selected one. `UnifiedSettingService` cannot tell a selected mode from the default.
  const savedSettings = LocalStorageJson.get<{ scrollingMode?: string }>(
    UnifiedSettingService.getGroup(READER_SETTINGS).storageKey,
  )
  if (!savedSettings?.scrollingMode) store.commit('ReadingSettingsStore/setScrollingMode', scrollingMode)
}

async function openPreviewInStores(store: ReaderStore, isStillWanted: () => boolean): Promise<OpeningResult> {
  const { getters } = store
  const { slug = '', previewKey } = getters['ContextStore/getPreviewConfig']
  logger.info('Start build book preview')
  // Removes the publication that was open before. These actions change the stores immediately.
  void store.dispatch('PublicationStore/destroyPublicationState')
  void store.dispatch('OpenParameterStore/destroyOpenParams')
  store.commit('PublicationStore/setIsApplyAllParams', false)
  void store.dispatch('PublicationStore/setBookPreviewScrollStrategy')

  const isInCatalogue = () => Boolean(getters['LibraryStore/getPublicationBySlugWithFallbackById'](slug))
  if (!isInCatalogue()) {
    const publicationsTypes = [PublicationTypes.BOOK]
    // The result is null after a complete load, and undefined after a failure.
    const isCatalogueLoaded =
      (await store.dispatch('LibraryStore/initStateByPublicationTypes', { publicationsTypes })) === null
    if (!isStillWanted()) return undefined
    if (!isInCatalogue()) return isCatalogueLoaded ? 'unknownBook' : undefined
  }
  const { start = '', end = '' } = getters['ContextStore/getPreviewRange'](previewKey)
  const paraRange = start ? { start, end } : null
  const request = { slug, paraRange, previewMode: true, isStillWanted }
  const parameters = await store.dispatch('OpenParameterStore/buildOpenParameters', request)
  if (!parameters || !isStillWanted()) return undefined
  const { publicationId } = parameters
  void applyReadingSettings(store, publicationId)
  // The page shows the preview only online. `usePreview` opens it again when the device is online.
  if (!getters['ContextStore/isOnline']) return undefined
  await store.dispatch('PublicationStore/readMeta', publicationId)
  if (!isStillWanted()) return undefined
  store.commit('PublicationStore/setIsApplyAllParams', true)
  return 'open'
}

/**
 * Opens the configured part of a book in the store modules of the reader. If the preview is already being opened,
 * returns the same promise. The promise is never rejected.
 */
export function openPreview(store: AppStore, loadReaderStores: LoadReaderStores): Promise<OpeningResult> {
  if (currentOpening) return currentOpening.result
  // `open` needs this object before it can return its promise, so `result` is only set below.
  const opening: OpeningPreview = { isCanceled: false, result: Promise.resolve(undefined) }
  const isStillWanted = (): boolean => !opening.isCanceled
  const open = async (): Promise<OpeningResult> => {
    try {
      const readerStore = await loadReaderStores(store)
      return isStillWanted() ? await openPreviewInStores(readerStore, isStillWanted) : undefined
    } catch (error) {
      logger.error(`Get error on init book preview error:${error}`)
      return undefined
    } finally {
      if (currentOpening === opening) currentOpening = undefined
    }
  }
  currentOpening = opening
  opening.result = open()
  return opening.result
}

/** Call this when the user leaves the page, because the next page may use the same store modules. */
export function cancelPreviewOpening(): void {
  if (currentOpening) currentOpening.isCanceled = true
  currentOpening = undefined
}
