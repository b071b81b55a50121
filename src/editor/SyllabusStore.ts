import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { store as rootStore } from '@/core/rootStore'
import type { ActionStore, AppStore, ReadStore } from '@/core/store'
import { uuid } from '@/core/utilities/identifiers'
import { requestOrThrow } from '@/data/requestOrThrow'
import { createSavedSet } from '@/data/savedSet'
import { mergeSyllabuses } from '@/editor/syllabus/mergeSyllabuses'
import type { StoredSyllabus } from '@/editor/syllabus/StoredSyllabus'
import { SyllabusView } from '@/editor/syllabus/SyllabusView'

interface State {
  /** The syllabuses that were opened, by the id in the URL of their page. This id is empty for a new syllabus. */
  syllabuses: Map<string, SyllabusView>
}

type Store = ActionStore<State, 'SyllabusStore'>

/** The syllabuses that the editor has changed since the sign-in, by id. */
const changedSyllabuses = new Map<string, SyllabusView>()
/** The versions on the server after the last request, by id. */
const serverVersions = new Map<string, StoredSyllabus | undefined>()
/**
 * The values of `serverVersions` before a syllabus was last loaded. A merge compares them with the new version to find
 * out what another editor has changed.
 */
const previousServerVersions = new Map<string, StoredSyllabus | undefined>()

/**
 * Returns the version to save. `unsaved` is this editor's version, and `stored` the one on the server. If another
 * editor has changed the latter, adds their changes and shows them.
 */
function mergeServerChanges(
  stored: StoredSyllabus | undefined,
  unsaved: StoredSyllabus | undefined,
): StoredSyllabus | undefined {
  const previous = stored && previousServerVersions.get(stored.id)
  // There is nothing to merge, for example because the syllabus is new.
  if (!stored || !unsaved || !previous) return unsaved
  const isChangedOnServer = stored.modifiedAt !== previous.modifiedAt
  if (!isChangedOnServer) return unsaved
  const merged = mergeSyllabuses(previous, unsaved, stored)
  const syllabusView = changedSyllabuses.get(unsaved.id)
  syllabusView?.showVersion(merged)
  // `merged` still has the reading time and difficulty of the other editor's version. The new version has those of the
  // merged items.
  return syllabusView?.createVersion() ?? merged
}

const savedSyllabuses = createSavedSet<StoredSyllabus | undefined>({
  mustReloadBeforeSave: () => true,
  async load(id) {
    const { data } = await requestOrThrow<Partial<StoredSyllabus>>('get', 'StudyCourses', 'studyCourse', {
      id,
    })
    const stored = data.id ? (data as StoredSyllabus) : undefined
    previousServerVersions.set(id, serverVersions.get(id))
    serverVersions.set(id, stored)
    return stored
  },
  async save(id, studyCourse) {
    if (!studyCourse) return
    const { data } = await requestOrThrow<{ modifiedAt?: number } | null>('post', 'StudyCourses', 'persist', {
      studyCourse,
    })
    // The server has not saved this version if it has a newer one, which another editor has saved since the merge.
    if (Number(data?.modifiedAt) > studyCourse.modifiedAt) throw new Error('The server has a newer version')
    serverVersions.set(id, studyCourse)
    changedSyllabuses.get(id)?.handleSaved(studyCourse)
    // This action expects the id in the field `_id`.
    await rootStore.dispatch('LibraryStore/actualizeSyllabus', {
      studyCourse: { ...studyCourse, _id: studyCourse.id },
    })
  },
  merge: mergeServerChanges,
})

function createSyllabus({ getters }: ReadStore): StoredSyllabus {
  const now = Date.now()
  return {
    id: uuid(),
    type: PublicationTypes.SYLLABUS,
    name: '',
    author: getters['UserStore/getUser'].name ?? '',
    userId: getters['UserStore/getUserId'],
    language: getters['ContextStore/getSystemLanguage'],
    description: '',
    readingTime: 0,
    difficulty: '',
    publicationStatus: PublicationStatuses.DRAFT,
    createdAt: now,
    modifiedAt: now,
    items: [],
  }
}

/**
 * The syllabuses that editors compose. Before a syllabus is saved, the version on the server is loaded again and
 * merged, because another editor may have changed it.
 */
export const SyllabusStore = {
  state: (): State => ({ syllabuses: new Map() }),
  getters: {
    getSyllabusView:
      (state: State) =>
      (syllabusId: string): SyllabusView | undefined =>
        state.syllabuses.get(syllabusId),
  },
  mutations: {
    setSyllabusView(state: State, opened: { syllabusId: string; syllabusView?: SyllabusView }): void {
      if (opened.syllabusView) state.syllabuses.set(opened.syllabusId, opened.syllabusView)
      else state.syllabuses.delete(opened.syllabusId)
    },
    clearSyllabusViews(state: State): void {
      state.syllabuses.clear()
    },
  },
  actions: {
    /** Opens a syllabus, or creates one if the id is empty. A new syllabus is not saved before it is changed. */
    async initSyllabus(store: Store, { syllabusId }: { syllabusId: string }): Promise<void> {
      const managePublicationsState = ManagePublicationsStates.INSIDE_SYLLABUS
      const [stored] = await Promise.all([
        syllabusId ? savedSyllabuses.load(syllabusId) : createSyllabus(store),
        // The details of the books, such as the reading time, are only in the catalogue.
        store.dispatch('LibraryStore/initState', { managePublicationsState }),
      ])
      const findPublication = store.getters['LibraryStore/getPublicationById']
      const syllabusView = stored && new SyllabusView(stored, findPublication)
      store.commit('SyllabusStore/setSyllabusView', { syllabusId, syllabusView })
    },

    /**
     * Resolves even if saving fails. Saving is then repeated automatically, and `isUnsaved` stays true until it
     * succeeds.
     */
    async saveSyllabus(_store: Store, { syllabusView }: { syllabusView: SyllabusView }): Promise<void> {
      changedSyllabuses.set(syllabusView.id, syllabusView)
      syllabusView.isUnsaved = true
      await savedSyllabuses.save(syllabusView.id, syllabusView.createVersion()).catch(() => undefined)
    },
  },

  onSignOut(store: AppStore<'SyllabusStore'>): void {
    store.commit('SyllabusStore/clearSyllabusViews')
    for (const syllabuses of [changedSyllabuses, serverVersions, previousServerVersions]) syllabuses.clear()
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    SyllabusStore: typeof SyllabusStore
  }
}
