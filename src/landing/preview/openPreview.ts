import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { ScrollingModes } from '@/core/constants/reader/ScrollingModes'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore as ReaderStore } from '@/core/readerStore'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { hasStoreModule, type AppStore } from '@/core/store'
import { READER_SETTINGS } from '@/reader/publication/settings/saveSettings'

/** The reader's store modules, which come later than this page. */
export type LoadReaderStores = (store: AppStore) => Promise<ReaderStore>

/** "absent" when the catalogue is there and does not know the book. */
type Outcome = 'open' | 'absent' | undefined

interface Build {
  isVoid: boolean
  outcome: Promise<Outcome>
}

const logger = getLogger('BookPreview')

/** One build at a time: two would fill the same store modules. */
let running: Build | undefined

export function isPreviewOpen(store: AppStore): boolean {
  if (!hasStoreModule(store, 'OpenParameterStore') || !hasStoreModule(store, 'PublicationStore')) return false
  const { getters } = store
  return (
    getters['OpenParameterStore/isPreviewMode'] &&
    getters['OpenParameterStore/getSlug'] === getters['ContextStore/getPreviewConfig'].slug &&
    getters['PublicationStore/isApplyAllParams']
  )
}

/** The reader's own choices hold here too. Until he has made one, the text follows the voice line by line. */
async function initSettings(store: ReaderStore, publicationId: string): Promise<void> {
  const scrollingMode = ScrollingModes.EACH_LINE
  await store.dispatch('ReadingSettingsStore/initDefaultPublicationSettings', {
    publicationId,
    scrollingMode,
  })
  const stored = LocalStorageJson.get<{ scrollingMode?: string }>(
    UnifiedSettingService.getGroup(READER_SETTINGS).storageKey,
  )
  if (!stored?.scrollingMode) store.commit('ReadingSettingsStore/setScrollingMode', scrollingMode)
}

async function build(store: ReaderStore, isWanted: () => boolean): Promise<Outcome> {
  const { getters } = store
  const { slug = '', previewKey } = getters['ContextStore/getPreviewConfig']
  logger.info('Start build book preview')
  void store.dispatch('PublicationStore/destroyPublicationState')
  void store.dispatch('OpenParameterStore/destroyOpenParams')
  store.commit('PublicationStore/setIsApplyAllParams', false)
  void store.dispatch('PublicationStore/setBookPreviewScrollStrategy')

  const isKnown = () => Boolean(getters['LibraryStore/getPublicationBySlugWithFallbackById'](slug))
  if (!isKnown()) {
    const publicationsTypes = [PublicationTypes.BOOK]
    const catalogue = await store.dispatch('LibraryStore/initStateByPublicationTypes', { publicationsTypes })
    if (!isWanted()) return undefined
    if (!isKnown()) return catalogue === null ? 'absent' : undefined
  }
  const { start = '', end = '' } = getters['ContextStore/getPreviewRange'](previewKey)
  const paraRange = start ? { start, end } : null
  const request = { slug, paraRange, previewMode: true, isStillWanted: isWanted }
  const parameters = await store.dispatch('OpenParameterStore/buildOpenParameters', request)
  if (!parameters || !isWanted()) return undefined
  const { publicationId } = parameters
  void initSettings(store, publicationId)
  if (!getters['ContextStore/isOnline']) return undefined
  await store.dispatch('PublicationStore/readMeta', publicationId)
  if (!isWanted()) return undefined
  store.commit('PublicationStore/setIsApplyAllParams', true)
  return 'open'
}

/** Opens the configured piece of a book in the reader's stores; whoever asks meanwhile waits for the same. Never fails. */
export function openPreview(store: AppStore, loadReader: LoadReaderStores): Promise<Outcome> {
  if (running) return running.outcome
  const own: Build = { isVoid: false, outcome: Promise.resolve(undefined) }
  const isWanted = (): boolean => !own.isVoid
  const open = async (): Promise<Outcome> => {
    try {
      const readerStore = await loadReader(store)
      return isWanted() ? await build(readerStore, isWanted) : undefined
    } catch (error) {
      logger.error(`Get error on init book preview error:${error}`)
      return undefined
    } finally {
      if (running === own) running = undefined
    }
  }
  running = own
  own.outcome = open()
  return own.outcome
}

/** The stores belong to the next page, however long an answer has still to come. */
export function cancelPreview(): void {
  if (running) running.isVoid = true
  running = undefined
}
