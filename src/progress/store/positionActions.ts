import { AppModes } from '@/core/constants/application/AppModes'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { firstVisit } from '@/core/firstVisit'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { getPositionTime } from '@/data/documents/getPositionTime'
import { getAreaStart } from '@/progress/record/getAreaStart'
import type { ProgressData } from '@/progress/record/ReadingRecord'
import { getOpeningLocators, type OpeningLocators } from '@/progress/store/getOpeningLocators'
import { loadRecordTools } from '@/progress/store/loadRecordTools'
import { getLocalPosition } from '@/progress/store/localPosition'
import type { OpenedRecord, ProgressState, PublicationReference } from '@/progress/store/ProgressState'
import { parsePosition } from '@/progress/store/recordKeys'
import { OPENING_TIMEOUT } from '@/progress/store/summaryKeys'

type Store = ActionStore<ProgressState>

interface RemoteUpdate {
  hasRemoteUpdate: boolean
  /** Despite its name, this is the newer reading area, as a serialized locator. */
  paraId: string
  /** The newer audio position, as in `OpeningLocators`. */
  requiredLocator: string
}

const logger = getLogger('ProgressStore')
const NO_UPDATE: RemoteUpdate = { hasRemoteUpdate: false, paraId: '', requiredLocator: '' }

/** Only books have a reading record. The editor has none: it does not keep the user's documents on the device. */
export const hasReadingRecord = (store: AppStore, type: string): boolean =>
  type === PublicationTypes.BOOK && store.getters['ContextStore/appModeGetter'] !== AppModes.EDITOR

/**
 * Creates a reading record from the local position if the store has none for this publication. When the saved record
 * has loaded, it is merged into this one.
 */
async function createRecordIfMissing(
  store: Store,
  { publicationId, type }: PublicationReference,
): Promise<void> {
  const { ReadingRecord } = await loadRecordTools()
  if (store.state.progressData[publicationId]) return
  const publicationProgress = new ReadingRecord()
  const position = getLocalPosition(publicationId)
  publicationProgress.setPosition(position)
  publicationProgress.modifiedAt = position.modifiedAt ?? 0
  store.commit('ProgressStore/setPublicationProgress', { publicationId, type, publicationProgress })
}

/**
 * Returns whether the user has continued reading on another device since the book was opened here. `openedArea` is the
 * reading area at which it was opened.
 */
function isRemotePositionNewer(remote: ProgressData, opened: OpenedRecord, openedArea: string): boolean {
  const { readingArea = '', _rev = '' } = remote
  const isSamePosition = getAreaStart(readingArea) === getAreaStart(openedArea)
  const isSameRevision = _rev === opened.revision
  if (isSamePosition || isSameRevision) return false
  // Without a position on this device, the book was opened at its beginning, and any other position is newer.
  if (!opened.readingArea) return true
  // A stored record without a date can't be compared with the remote one.
  const isUndated = opened.revision !== '' && !opened.modifiedAt
  return !isUndated && getPositionTime(remote) > opened.placeAt
}

function adoptPosition(
  store: Store,
  { publicationId: bookId, type }: PublicationReference,
  { readingCurrentLocator = '', audioCurrentLocator = '', readingArea = '' }: ProgressData,
): void {
  store.commit('ProgressStore/setReadingCurrentLocator', {
    bookId,
    type,
    currentLocator: readingCurrentLocator,
  })
  store.commit('ProgressStore/setAudioCurrentLocator', { bookId, type, currentLocator: audioCurrentLocator })
  store.commit('ProgressStore/setReadingAreaLocator', { bookId, type, readingArea })
}

/**
 * Actions that find the user's last position in a book. When the book opens, `loadPreviousReadingPosition` finds the
 * position that this device knows. When the text is visible, `loadReadingPosition` asks whether another device has a
 * newer one.
 */
export const positionActions = {
  /** Returns where to open the publication; undefined for a compilation and in the editor. */
  async loadPreviousReadingPosition(
    store: Store,
    { publicationId, publicationType: type }: { publicationId: string; publicationType: string },
  ): Promise<OpeningLocators | undefined> {
    const isEditor = store.getters['ContextStore/appModeGetter'] === AppModes.EDITOR
    if (store.getters['PublicationStore/isCompilationOpen'] || isEditor) return undefined
    const publication = { publicationId, type }
    // On the first visit there is nothing to load.
    if (!firstVisit.isActive()) {
      const loading = store.dispatch('ProgressStore/fillPublicationProgressById', publication)
      await Promise.race([loading, PromiseUtils.wait(OPENING_TIMEOUT)])
    }
    if (hasReadingRecord(store, type)) await createRecordIfMissing(store, publication)
    store.commit('ProgressStore/rememberOpenedRecord', publicationId)
    return store.dispatch('ProgressStore/resolveOpenParaId', publication)
  },
  /** Returns where to open the publication, without loading anything. */
  async resolveOpenParaId(store: Store, publication: PublicationReference): Promise<OpeningLocators> {
    return getOpeningLocators(store.getters['ProgressStore/getCurrentReadingPosition'](publication))
  },
  /** Does the same as `fillPublicationProgressById`, but expects the type as `publicationType`. */
  async fillPublicationProgress(
    store: Store,
    { publicationId, publicationType: type }: { publicationId: string; publicationType: string },
  ): Promise<void> {
    await store.dispatch('ProgressStore/fillPublicationProgressById', { publicationId, type })
  },
  /** Loads the reading record of a book. */
  async fillPublicationProgressById(store: Store, publication: PublicationReference): Promise<void> {
    const { publicationId, type } = publication
    if (!hasReadingRecord(store, type)) return
    const userId = store.getters['UserStore/getUserId']
    try {
      const { progressStorage } = await loadRecordTools()
      const publicationProgress = await progressStorage.load(publicationId)
      // Another user has signed in while the record was loading. An empty id only means that there was no session yet.
      if (userId && userId !== store.getters['UserStore/getUserId']) return
      const localPosition = getLocalPosition(publicationId)
      // The local position is newer if the page was closed before its record was saved.
      const isLocalNewer = getPositionTime(localPosition) > publicationProgress.placeAt
      if (isLocalNewer || publicationProgress.isEmpty) publicationProgress.setPosition(localPosition)
      store.commit('ProgressStore/setPublicationProgress', { publicationId, type, publicationProgress })
    } catch (error) {
      logger.error(`The progress of ${publicationId} was not loaded: ${error}`)
      await createRecordIfMissing(store, publication)
    }
  },

  /** Asks the server whether the user has continued on another device. If so, adopts and returns that position. */
  async loadReadingPosition(store: Store): Promise<RemoteUpdate> {
    const publicationId = store.getters['OpenParameterStore/getPublicationId']
    const type = store.getters['OpenParameterStore/getPublicationType']
    const { openedRecord } = store.state
    if (!publicationId || !type || openedRecord?.publicationId !== publicationId) {
      // The record can belong to a book that the user has left while its position was loading. If it stayed,
      // `updateReadingArea` would not save the position in this book.
      await store.dispatch('ProgressStore/stopLoadReadingPosition')
      return NO_UPDATE
    }
    const publication = { publicationId, type }
    // The record in the store changes when the user scrolls or leaves the book.
    const isStillWanted = (): boolean => store.state.openedRecord === openedRecord
    const { fetchRemoteProgress } = await loadRecordTools()
    const remoteRecord = await fetchRemoteProgress(publicationId, isStillWanted)
    // If the revision is empty, the book may have been opened before its stored record was loaded. The record must be
    // complete before its position is changed below.
    if (!openedRecord.revision) await store.dispatch('ProgressStore/fillPublicationProgressById', publication)
    if (!isStillWanted()) return NO_UPDATE
    // From here on, `updateReadingArea` saves the position again.
    store.commit('ProgressStore/forgetOpenedRecord')
    const { readingArea } = remoteRecord
    if (!readingArea) logger.warn('Does not get reading area from remote return default response')
    const openedArea =
      openedRecord.readingArea || (store.getters['ProgressStore/getReadingArea']?.serialize() ?? '')
    const hasRemoteUpdate = !!readingArea && isRemotePositionNewer(remoteRecord, openedRecord, openedArea)
    if (hasRemoteUpdate) adoptPosition(store, publication, remoteRecord)
    // If the server has no newer position, this saves the position of this device. `updateReadingArea` has not saved it
    // while the request was running.
    await store.dispatch('ProgressStore/saveUserActivity', publication)
    if (!hasRemoteUpdate) return NO_UPDATE
    const { requiredLocator } = getOpeningLocators(parsePosition(remoteRecord))
    return { hasRemoteUpdate: true, paraId: readingArea, requiredLocator }
  },
  /** Cancels `loadReadingPosition`. A user who has moved in the text must not be taken away from there. */
  async stopLoadReadingPosition(store: Store): Promise<void> {
    if (store.state.openedRecord) store.commit('ProgressStore/forgetOpenedRecord')
  },
}
