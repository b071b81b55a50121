import { AppModes } from '@/core/constants/application/AppModes'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { firstVisit } from '@/core/firstVisit'
import { getLogger } from '@/core/logging/Logger'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { ActionStore, AppStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { getPlaceTime } from '@/data/documents/getPlaceTime'
import { getAreaStart } from '@/progress/record/getAreaStart'
import type { ReadingPlace } from '@/progress/record/ReadingPlace'
import type { ProgressState, PublicationReference } from '@/progress/store/ProgressState'
import { readPosition } from '@/progress/store/recordKeys'
import { loadRecordTools } from '@/progress/store/loadRecordTools'
import { OPENING_PATIENCE } from '@/progress/store/summaryKeys'
import { type ReadingPosition, resolveOpenPlace } from '@/progress/store/resolveOpenPlace'

type Store = ActionStore<ProgressState>

interface RemotePosition {
  hasRemoteUpdate: boolean
  paraId: string
  requiredLocator: string
}

export const PLACE_GROUP = 'ReadingProgress'

/** For a device that does not find its records in time. */
export interface KeptPlace extends ReadingPlace {
  modifiedAt: number
  placeAt?: number
}

const logger = getLogger('ProgressStore')
const NOTHING_NEWER: RemotePosition = { hasRemoteUpdate: false, paraId: '', requiredLocator: '' }

/** Only books have a record, and only where the device keeps the user's documents. */
export const isRecorded = (store: AppStore, type: string): boolean =>
  type === PublicationTypes.BOOK && store.getters['ContextStore/appModeGetter'] !== AppModes.EDITOR

const getKeptPlace = (publicationId: string): Partial<KeptPlace> =>
  (UnifiedSettingService.getSetting(PLACE_GROUP, publicationId) as KeptPlace | undefined) ?? {}

/** What can be known at once; the rest joins it when it comes. */
async function beginRecord(store: Store, { publicationId, type }: PublicationReference): Promise<void> {
  const { ReadingRecord } = await loadRecordTools()
  if (store.state.progressData[publicationId]) return
  const publicationProgress = new ReadingRecord()
  const place = getKeptPlace(publicationId)
  publicationProgress.setPlace(place)
  publicationProgress.modifiedAt = place.modifiedAt ?? 0
  store.commit('ProgressStore/setPublicationProgress', { publicationId, type, publicationProgress })
}

/** Where the user has been, on this device and on others. */
export const positionActions = {
  /** Nothing for a compilation and in the editor. */
  async loadPreviousReadingPosition(
    store: Store,
    { publicationId, publicationType: type }: { publicationId: string; publicationType: string },
  ): Promise<ReadingPosition | undefined> {
    const isEditor = store.getters['ContextStore/appModeGetter'] === AppModes.EDITOR
    if (store.getters['PublicationStore/isCompilationOpen'] || isEditor) return undefined
    const publication = { publicationId, type }
    const loading =
      !firstVisit.isNow() && store.dispatch('ProgressStore/fillPublicationProgressById', publication)
    await Promise.race([loading, PromiseUtils.wait(OPENING_PATIENCE)])
    if (isRecorded(store, type)) await beginRecord(store, publication)
    store.commit('ProgressStore/rememberOpenedRecord', publicationId)
    return store.dispatch('ProgressStore/resolveOpenParaId', publication)
  },
  async resolveOpenParaId(store: Store, publication: PublicationReference): Promise<ReadingPosition> {
    return resolveOpenPlace(store.getters['ProgressStore/getCurrentReadingPosition'](publication))
  },
  async fillPublicationProgress(
    store: Store,
    { publicationId, publicationType: type }: { publicationId: string; publicationType: string },
  ): Promise<void> {
    await store.dispatch('ProgressStore/fillPublicationProgressById', { publicationId, type })
  },
  async fillPublicationProgressById(store: Store, publication: PublicationReference): Promise<void> {
    const { publicationId, type } = publication
    if (!isRecorded(store, type)) return
    const userId = store.getters['UserStore/getUserId']
    try {
      const { savedProgress } = await loadRecordTools()
      const publicationProgress = await savedProgress.load(publicationId)
      if (userId && userId !== store.getters['UserStore/getUserId']) return
      const place = getKeptPlace(publicationId)
      // Who closes the page at once has no time to save.
      const isUnsaved = getPlaceTime(place) > publicationProgress.placeAt
      if (isUnsaved || publicationProgress.isEmpty) publicationProgress.setPlace(place)
      store.commit('ProgressStore/setPublicationProgress', { publicationId, type, publicationProgress })
    } catch (error) {
      logger.error(`The progress of ${publicationId} was not loaded: ${error}`)
      await beginRecord(store, publication)
    }
  },

  /** Whether the user has read on elsewhere since the record from which the book was opened. */
  async loadReadingPosition(store: Store): Promise<RemotePosition> {
    const bookId = store.getters['OpenParameterStore/getPublicationId']
    const type = store.getters['OpenParameterStore/getPublicationType']
    const opened = store.state.openedRecord
    if (!bookId || !type || opened?.publicationId !== bookId) return NOTHING_NEWER
    const isStillWanted = (): boolean => store.state.openedRecord === opened
    const { findNewerPlace } = await loadRecordTools()
    const remote = await findNewerPlace(bookId, isStillWanted)
    // The device did not know its own record in time.
    if (!opened.revision)
      await store.dispatch('ProgressStore/fillPublicationProgressById', { publicationId: bookId, type })
    if (!isStillWanted()) return NOTHING_NEWER
    store.commit('ProgressStore/forgetOpenedRecord')
    const { readingArea, _rev = '' } = remote
    if (!readingArea) logger.warn('Does not get reading area from remote return default response')
    const shownArea = opened.readingArea || (store.getters['ProgressStore/getReadingArea']?.serialize() ?? '')
    const isUndated = opened.revision !== '' && !opened.modifiedAt
    const isNewer =
      readingArea &&
      getAreaStart(readingArea) !== getAreaStart(shownArea) &&
      _rev !== opened.revision &&
      // Without a place of its own the device has opened the beginning.
      (!opened.readingArea || (!isUndated && getPlaceTime(remote) > opened.placeAt))
    if (!isNewer) {
      await store.dispatch('ProgressStore/saveUserActivity', { publicationId: bookId, type })
      return NOTHING_NEWER
    }
    const { readingCurrentLocator = '', audioCurrentLocator = '' } = remote
    store.commit('ProgressStore/setReadingCurrentLocator', {
      bookId,
      type,
      currentLocator: readingCurrentLocator,
    })
    store.commit('ProgressStore/setAudioCurrentLocator', {
      bookId,
      type,
      currentLocator: audioCurrentLocator,
    })
    store.commit('ProgressStore/setReadingAreaLocator', { bookId, type, readingArea })
    await store.dispatch('ProgressStore/saveUserActivity', { publicationId: bookId, type })
    const { requiredLocator } = resolveOpenPlace(readPosition(remote))
    return { hasRemoteUpdate: true, paraId: readingArea, requiredLocator }
  },
  /** The reader has moved: he stays where he is. */
  async stopLoadReadingPosition(store: Store): Promise<void> {
    if (store.state.openedRecord) store.commit('ProgressStore/forgetOpenedRecord')
  },
}
