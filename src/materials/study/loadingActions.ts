import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore } from '@/core/readerStore'
import { mergeMaterials } from '@/data/documents/mergeMaterials'
import type { StudyContent } from '@/materials/saving/savedMaterials'
import { arrangeTiles } from '@/materials/study/arrangeTiles'
import { listParaNotes } from '@/materials/study/listParaNotes'
import { loadExerciseMessages } from '@/materials/tests/loadExerciseMessages'
import type { ChangedExercise } from '@/materials/study/joinExercises'
import {
  listWaitingNotes,
  savedEssayTasks,
  savedParaNotes,
  savedTests,
} from '@/materials/study/savedStudyMaterials'
import type { StudyState } from '@/materials/study/StudyState'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

type Store = ActionStore<StudyState>

const RETRY_PAUSE = 60_000

const logger = getLogger('MaterialsStore')
let retryTimer: ReturnType<typeof setTimeout> | undefined

function retryLater(store: AppStore): void {
  const retry = (isOnline: boolean): void => {
    if (isOnline) void store.dispatch('MaterialsStore/loadLostStudyMaterials')
  }
  OnlineStatusMonitor.register({ id: 'StudyMaterials', notifyFn: retry })
  clearTimeout(retryTimer)
  retryTimer = setTimeout(() => retry(OnlineStatusMonitor.checkIsOnline()), RETRY_PAUSE)
}

/** What was changed on this device stands, unless the answer knows of a later change from elsewhere. */
function joinChanges<T extends ChangedExercise>(
  stored: readonly T[] = [],
  changes: readonly T[],
  bookId: string,
): T[] {
  const records = new Map(stored.map((record) => [record._id, record]))
  for (const change of changes) {
    if ((records.get(change._id)?.modifiedAt ?? 0) > (change.modifiedAt ?? 0)) continue
    if (change.isDeleted) records.delete(change._id)
    else if (change.publicationId === bookId) records.set(change._id, change)
  }
  return [...records.values()]
}

/** A new test is known to its editor alone, until it is saved. */
function listStartedTests({ getters }: AppStore, bookId: string) {
  const edited = getters['ManagePopupStore/getPopupContext'](PopupNames.TEST_EDITOR) as { id: string } | null
  return getters['MaterialsStore/getFlattenedExercises'](bookId)
    .filter(({ id, testQuestionsCount }) => id === edited?.id && !testQuestionsCount)
    .map((test) => test.createRawMaterial())
}

const isEmpty = ({ comments, essayTask, test }: StudyContent['materials']): boolean =>
  !comments?.length && !essayTask?.length && !test?.length

/** Without the server, what an earlier page has left for it. */
async function showWaiting(store: Store, bookId: string): Promise<void> {
  if (store.state.materials[bookId]) return
  const materials = { comments: await listWaitingNotes(bookId) }
  await store.dispatch('MaterialsStore/showStudyMaterials', { bookId, materials })
}

/** They stand on the server alone, and come after the text and the notes. */
export const loadingActions = {
  async loadStudyMaterials(store: Store, { bookId }: { bookId: string }): Promise<void> {
    store.commit('MaterialsStore/setLostBookId', '')
    try {
      await savedParaNotes.load(bookId)
    } catch (error) {
      logger.warn(`The study materials did not come: ${error}`)
      await showWaiting(store, bookId)
      store.commit('MaterialsStore/setLostBookId', bookId)
      retryLater(store)
    }
  },
  async loadLostStudyMaterials(store: Store): Promise<void> {
    const { lostBookId: bookId, tiledBook } = store.state
    if (bookId && bookId === tiledBook.bookId) {
      await store.dispatch('MaterialsStore/loadStudyMaterials', { bookId })
    }
  },
  async showStudyMaterials(
    store: Store,
    { bookId, materials, details }: StudyContent & { bookId: string },
  ): Promise<void> {
    const join = (): StudyContent['materials'] => ({
      comments: mergeMaterials(listParaNotes(store.state, bookId), materials.comments ?? [], false),
      essayTask: joinChanges(materials.essayTask, savedEssayTasks.listChanges(), bookId),
      test: joinChanges(
        materials.test,
        [...listStartedTests(store, bookId), ...savedTests.listChanges()],
        bookId,
      ),
    })
    if (!isEmpty(join())) await loadExerciseMessages()
    store.commit('MaterialsStore/addAllMaterials', { materials: join(), bookId })
    const { tiledBook } = store.state
    // The reader may have gone on to another book.
    if (tiledBook.bookId === bookId) await store.dispatch('MaterialsStore/setParagraphMaterials', tiledBook)
    const { studyGuide } = details ?? {}
    if (studyGuide) store.commit('BookStore/setMetaById', { bookId: studyGuide.id, meta: studyGuide })
  },
  async setParagraphMaterials(
    store: Store,
    { paraNum, bookId }: { paraNum: number; bookId: string },
  ): Promise<void> {
    const { before, after } = arrangeTiles(store, bookId, paraNum)
    store.commit('MaterialsStore/initBeforeParaMaterials', before)
    store.commit('MaterialsStore/initAfterParaMaterials', after)
  },
}
