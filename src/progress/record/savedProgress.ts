import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { store } from '@/core/runningStore'
import type { LibraryProgressDocument } from '@/data/documents/UserDocuments'
import { RequestService } from '@/data/RequestService'
import { savedSet } from '@/data/savedSet'
import type { UserActivity } from '@/progress/ActivityStore'
import { type ProgressData, ReadingRecord } from '@/progress/record/ReadingRecord'

/** What is read beside the save is from before the stores may be emptied. */
interface SavedProgress {
  record: ReadingRecord
  userId: string
  wordsCount: number
}

type SaveAnswer = [ProgressData, Pick<LibraryProgressDocument, 'progressSummary'>, UserActivity]

/** While the user reads on, a long record goes out this often. */
const LARGE_RECORD_PAUSE = 60_000

const type = PublicationTypes.BOOK

async function load(publicationId: string): Promise<SavedProgress> {
  const { ok, data } = await RequestService.request<ProgressData>('get', 'UserProgress', 'getProgress', {
    publicationId,
    type,
  })
  if (!ok) throw new Error(`The progress of ${publicationId} was not read`)
  return { record: new ReadingRecord(data), userId: '', wordsCount: 0 }
}

async function save(publicationId: string, { record, userId, wordsCount }: SavedProgress): Promise<void> {
  const { version } = record
  const progressData = record.build()
  const { ok, data } = await RequestService.request<SaveAnswer>('post', 'UserProgress', 'saveProgress', {
    publicationId,
    type,
    progressData,
    summaryData: { userId, wordsCount },
  })
  if (!ok || !data) throw new Error(`Get empty response after update user progress userId:${userId}`)
  const [saved, library, activity] = data
  record.acknowledge(version, progressData, saved)
  // Somebody else may have signed in meanwhile.
  if (userId === store.getters['UserStore/getUserId']) {
    await store.dispatch('ProgressStore/takeSavedProgress', { publicationId, record, library, activity })
  }
}

const books = savedSet<SavedProgress>({
  load,
  save,
  join(stored, mine) {
    const { record } = stored
    if (record !== mine.record) mine.record.join({ ...record.build(), modifiedAt: record.modifiedAt })
    return mine
  },
})

const sentAt = new Map<string, number>()

export const savedProgress = {
  load: async (publicationId: string): Promise<ReadingRecord> => (await books.load(publicationId)).record,

  /** Settles when it is saved. A long record waits for its turn, unless nothing may come after it. */
  async save(publicationId: string, set: SavedProgress, isUrgent = false): Promise<void> {
    const pause = (sentAt.get(publicationId) ?? 0) + LARGE_RECORD_PAUSE - Date.now()
    if (set.record.isLarge && pause > 0 && !isUrgent) return books.saveWithin(publicationId, set, pause)
    sentAt.set(publicationId, Date.now())
    return books.save(publicationId, set)
  },
}
