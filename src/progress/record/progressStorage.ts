import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { store } from '@/core/rootStore'
import type { LibraryProgressDocument } from '@/data/documents/UserDocuments'
import { RequestService } from '@/data/RequestService'
import { createSavedSet } from '@/data/savedSet'
import type { UserActivity } from '@/progress/ActivityStore'
import { type ProgressData, ReadingRecord } from '@/progress/record/ReadingRecord'

/** Everything that a save needs from the stores. It is read early, because leaving the reader resets the stores. */
interface ProgressToSave {
  record: ReadingRecord
  userId: string
  wordsCount: number
}

type SaveResponse = [ProgressData, Pick<LibraryProgressDocument, 'progressSummary'>, UserActivity]

/** Minimum time between two saves of a large record, in ms. */
const LARGE_RECORD_PAUSE = 60_000

const type = PublicationTypes.BOOK

/** When a save of the progress in each publication was last started, in ms, by publication id. */
const lastSaveTimes = new Map<string, number>()

async function loadProgress(publicationId: string): Promise<ProgressToSave> {
  const { ok, data } = await RequestService.request<ProgressData>('get', 'UserProgress', 'getProgress', {
    publicationId,
    type,
  })
  if (!ok) throw new Error(`The progress of ${publicationId} was not read`)
  // The user and the number of words are only needed for saving.
  return { record: new ReadingRecord(data), userId: '', wordsCount: 0 }
}

async function saveProgress(
  publicationId: string,
  { record, userId, wordsCount }: ProgressToSave,
): Promise<void> {
  lastSaveTimes.set(publicationId, Date.now())
  const { version } = record
  const progressData = record.toProgressData()
  const { ok, data } = await RequestService.request<SaveResponse>('post', 'UserProgress', 'saveProgress', {
    publicationId,
    type,
    progressData,
    summaryData: { userId, wordsCount },
  })
  if (!ok || !data) throw new Error(`Get empty response after update user progress userId:${userId}`)
  const [saved, library, activity] = data
  record.onSaved(version, progressData, saved)
  // Another user may have signed in while the save was running.
  if (userId === store.getters['UserStore/getUserId']) {
    await store.dispatch('ProgressStore/takeSavedProgress', { publicationId, record, library, activity })
  }
}

const records = createSavedSet<ProgressToSave>({
  load: loadProgress,
  save: saveProgress,
  merge({ record: storedRecord }, unsaved) {
    // `toProgressData` returns what is sent to save a record, and that does not include `modifiedAt`.
    const stored = { ...storedRecord.toProgressData(), modifiedAt: storedRecord.modifiedAt }
    unsaved.record.mergeProgress(stored)
    return unsaved
  },
})

/** Loads and saves the reading records of all books. */
export const progressStorage = {
  load: async (publicationId: string): Promise<ReadingRecord> => (await records.load(publicationId)).record,

  /**
   * Settles when the progress is saved. Exception: a large record that was saved less than a minute ago is saved later,
   * and the call settles immediately. `isUrgent` switches this delay off.
   */
  async save(publicationId: string, progress: ProgressToSave, isUrgent = false): Promise<void> {
    const remainingPause = (lastSaveTimes.get(publicationId) ?? 0) + LARGE_RECORD_PAUSE - Date.now()
    const mustWait = progress.record.isLarge && remainingPause > 0 && !isUrgent
    if (mustWait) return records.saveWithin(publicationId, progress, remainingPause)
    // `saveProgress` also sets this time, but only when the requests before it have finished. Calls before that must
    // already be delayed.
    lastSaveTimes.set(publicationId, Date.now())
    return records.save(publicationId, progress)
  },
}
