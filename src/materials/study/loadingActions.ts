import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore } from '@/core/readerStore'
import type { StudyContent } from '@/materials/saving/savedMaterials'
import { buildTiles } from '@/materials/study/buildTiles'
import { listParaNotes } from '@/materials/study/listParaNotes'
import { loadExerciseMessages } from '@/materials/tests/loadExerciseMessages'
import type { ExerciseRecord } from '@/materials/study/exerciseEdits'
import { mergeParaNotes } from '@/materials/study/mergeParaNotes'
import {
  loadWaitingNotes,
  savedEssayTasks,
  savedParaNotes,
  savedTests,
} from '@/materials/study/savedStudyMaterials'
import type { StudyState } from '@/materials/study/StudyState'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

type Store = ActionStore<StudyState>

/** In ms. The time until study materials that could not be loaded are requested again. */
const RETRY_PAUSE = 60_000

const logger = getLogger('MaterialsStore')
let retryTimer: ReturnType<typeof setTimeout> | undefined

/**
 * Loads the study materials again after a pause, or as soon as the device is online again. Only the server has them, so
 * nothing is requested while the device is offline.
 */
function retryLoadingLater(store: AppStore): void {
  const retry = (isOnline: boolean): void => {
    if (isOnline) void store.dispatch('MaterialsStore/loadLostStudyMaterials')
  }
  OnlineStatusMonitor.register({ id: 'StudyMaterials', notifyFn: retry })
  clearTimeout(retryTimer)
  retryTimer = setTimeout(() => retry(OnlineStatusMonitor.checkIsOnline()), RETRY_PAUSE)
}

/** Adds the changes of this device to the exercises from the server, except where the server has a later change. */
function applyChanges<T extends ExerciseRecord>(
  stored: readonly T[] = [],
  changes: readonly T[],
  bookId: string,
): T[] {
  const records = new Map(stored.map((record) => [record._id, record]))
  for (const change of changes) {
    if ((records.get(change._id)?.modifiedAt ?? 0) > (change.modifiedAt ?? 0)) continue
    // A deletion contains no `publicationId`.
    if (change.isDeleted) records.delete(change._id)
    else if (change.publicationId === bookId) records.set(change._id, change)
  }
  return [...records.values()]
}

/**
 * Returns a list with the new test that is being created in the test editor, or an empty list. Until the test is saved,
 * it exists only in the store.
 */
function listNewTests({ getters }: AppStore, bookId: string) {
  const editorContext = getters['ManagePopupStore/getPopupContext'](PopupNames.TEST_EDITOR) as {
    id: string
  } | null
  return getters['MaterialsStore/getFlattenedExercises'](bookId)
    .filter(({ id, testQuestionsCount }) => id === editorContext?.id && !testQuestionsCount)
    .map((test) => test.createRawMaterial())
}

const isEmpty = ({ comments, essayTask, test }: StudyContent['materials']): boolean =>
  !comments?.length && !essayTask?.length && !test?.length

/** Shows at least the unsaved materials of this device if the others could not be loaded. */
async function showUnsavedMaterials(store: Store, bookId: string): Promise<void> {
  if (store.state.materials[bookId]) return
  const materials = { comments: await loadWaitingNotes(bookId) }
  await store.dispatch('MaterialsStore/showStudyMaterials', { bookId, materials })
}

/**
 * Actions of `MaterialsStore` that load and show study materials. These are stored only on the server, so they can
 * arrive later than the annotations, or not at all. `loadStudyMaterials` requests them, `showStudyMaterials` puts them
 * in the store, and `setParagraphMaterials` creates their tiles.
 */
export const loadingActions = {
  async loadStudyMaterials(store: Store, { bookId }: { bookId: string }): Promise<void> {
    store.commit('MaterialsStore/setLostBookId', '')
    try {
      // This also dispatches `showStudyMaterials`, with the notes and the exercises.
      await savedParaNotes.load(bookId)
    } catch (error) {
      logger.warn(`The study materials could not be loaded: ${error}`)
      await showUnsavedMaterials(store, bookId)
      store.commit('MaterialsStore/setLostBookId', bookId)
      retryLoadingLater(store)
    }
  },
  /** Repeats a load that has failed, unless the user has closed the book since then. */
  async loadLostStudyMaterials(store: Store): Promise<void> {
    const { lostBookId: bookId, tiledBook } = store.state
    if (bookId && bookId === tiledBook.bookId) {
      await store.dispatch('MaterialsStore/loadStudyMaterials', { bookId })
    }
  },
  /** Shows loaded materials, merged with the changes that were made on this device. */
  async showStudyMaterials(
    store: Store,
    { bookId, materials, details }: StudyContent & { bookId: string },
  ): Promise<void> {
    const mergeLocalChanges = (): StudyContent['materials'] => ({
      comments: mergeParaNotes(listParaNotes(store.state, bookId), materials.comments ?? []),
      essayTask: applyChanges(materials.essayTask, savedEssayTasks.listChanges(), bookId),
      test: applyChanges(
        materials.test,
        [...listNewTests(store, bookId), ...savedTests.listChanges()],
        bookId,
      ),
    })
    if (!isEmpty(mergeLocalChanges())) await loadExerciseMessages()
    // Merged again, because the user can have changed something while the texts were loading.
    store.commit('MaterialsStore/addAllMaterials', { materials: mergeLocalChanges(), bookId })
    const { tiledBook } = store.state
    // The user may have opened another book in the meantime.
    if (tiledBook.bookId === bookId) await store.dispatch('MaterialsStore/setParagraphMaterials', tiledBook)
    const { studyGuide } = details ?? {}
    if (studyGuide) store.commit('BookStore/setMetaById', { bookId: studyGuide.id, meta: studyGuide })
  },
  /** Creates the tiles of a book with `paraNum` paragraphs. */
  async setParagraphMaterials(
    store: Store,
    { paraNum, bookId }: { paraNum: number; bookId: string },
  ): Promise<void> {
    const { before, after } = buildTiles(store, bookId, paraNum)
    store.commit('MaterialsStore/initBeforeParaMaterials', before)
    store.commit('MaterialsStore/initAfterParaMaterials', after)
  },
}
