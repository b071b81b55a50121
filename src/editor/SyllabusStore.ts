import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { store as rootStore } from '@/core/rootStore'
import type { ActionStore, AppStore, ReadStore } from '@/core/store'
import { uuid } from '@/core/utilities/identifiers'
import { requestOrThrow } from '@/data/requestOrThrow'
import { createSavedSet } from '@/data/savedSet'
import { joinSyllabuses } from '@/editor/syllabus/joinSyllabuses'
import type { StoredSyllabus } from '@/editor/syllabus/StoredSyllabus'
import { SyllabusView } from '@/editor/syllabus/SyllabusView'

interface State {
  /** By the ids that they were opened with; a new course has none yet. */
  syllabuses: Map<string, SyllabusView>
}

type Store = ActionStore<State, 'SyllabusStore'>

/** Those that this page has changed, by their own ids. */
const changed = new Map<string, SyllabusView>()
/** As the server had them when it was last heard of, and when it was heard of before. */
const known = new Map<string, StoredSyllabus | undefined>()
const knownBefore = new Map<string, StoredSyllabus | undefined>()

/** Another page, or another editor, may have stored the course meanwhile. */
function joinOthers(stored?: StoredSyllabus, mine?: StoredSyllabus): StoredSyllabus | undefined {
  const before = stored && knownBefore.get(stored.id)
  if (!stored || !mine || !before || stored.modifiedAt === before.modifiedAt) return mine
  const joined = joinSyllabuses(before, mine, stored)
  const view = changed.get(mine.id)
  view?.show(joined)
  return view?.toStored() ?? joined
}

const savedSyllabuses = createSavedSet<StoredSyllabus | undefined>({
  reloadBeforeSave: true,
  async load(id) {
    const { data } = await requestOrThrow<Partial<StoredSyllabus>>('get', 'StudyCourses', 'studyCourse', {
      id,
    })
    const stored = data.id ? (data as StoredSyllabus) : undefined
    knownBefore.set(id, known.get(id))
    known.set(id, stored)
    return stored
  },
  async save(id, studyCourse) {
    if (!studyCourse) return
    await requestOrThrow('post', 'StudyCourses', 'persist', { studyCourse })
    known.set(id, studyCourse)
    changed.get(id)?.noteStored(studyCourse)
    await rootStore.dispatch('LibraryStore/actualizeSyllabus', {
      studyCourse: { ...studyCourse, _id: studyCourse.id },
    })
  },
  merge: joinOthers,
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

/** The study courses that editors compose. */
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
    /** An empty id gives a new course, which nobody but this device knows yet. */
    async initSyllabus(store: Store, { syllabusId }: { syllabusId: string }): Promise<void> {
      const managePublicationsState = ManagePublicationsStates.INSIDE_SYLLABUS
      const [stored] = await Promise.all([
        syllabusId ? savedSyllabuses.load(syllabusId) : createSyllabus(store),
        // The items name books, of which the catalogue knows the rest.
        store.dispatch('LibraryStore/initState', { managePublicationsState }),
      ])
      const find = store.getters['LibraryStore/getPublicationById']
      const syllabusView = stored && new SyllabusView(stored, find)
      store.commit('SyllabusStore/setSyllabusView', { syllabusId, syllabusView })
    },

    /** What cannot be stored is tried again by itself. The course tells whether it is still unsaved. */
    async saveSyllabus(_store: Store, { syllabusView }: { syllabusView: SyllabusView }): Promise<void> {
      changed.set(syllabusView.id, syllabusView)
      syllabusView.isUnsaved = true
      await savedSyllabuses.save(syllabusView.id, syllabusView.toStored()).catch(() => undefined)
    },
  },

  onSignOut(store: AppStore<'SyllabusStore'>): void {
    store.commit('SyllabusStore/clearSyllabusViews')
    for (const courses of [changed, known, knownBefore]) courses.clear()
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    SyllabusStore: typeof SyllabusStore
  }
}
