import type { ActionStore, ReadStore } from '@/core/store'
import { agentService } from '@/data/agent/agentService'
import type { ServiceResponse } from '@/data/ServiceResponse'
import type { StudyClassDocument } from '@/data/documents/UserDocuments'
import { RequestService } from '@/data/RequestService'
import {
  createStudyClassData,
  type ParticipantProgress,
  type StudyClassData,
} from '@/materials/courses/StudyClassData'
import { createStudyClassDetails, type StudyClassDetails } from '@/materials/courses/StudyClassDetails'
import type { StudyClassDraft } from '@/materials/courses/StudyClassDraft'

interface State {
  classes: Record<string, StudyClassData>
}

interface ClassRequest {
  classId: string
}

type Store = ActionStore<State, 'StudyClassStore'>
type Read = ReadStore<'StudyClassStore'>

/** Creates a getter that returns one field of a study class. */
const createDataGetter =
  <Field extends keyof StudyClassData>(field: Field) =>
  (_state: State, store: Read) =>
  (request: ClassRequest): StudyClassData[Field] =>
    store.getters['StudyClassStore/getClassData'](request)[field]

/**
 * The study classes in which the user reads or teaches. Getters return empty data for a class that is not loaded.
 *
 * The application does not use this module yet: no page shows study classes, and nothing opens `CreateStudyCourse`, the
 * popup in which users can create them.
 */
export const StudyClassStore = {
  state: (): State => ({ classes: {} }),
  getters: {
    getClassData:
      ({ classes }: State) =>
      ({ classId }: ClassRequest): StudyClassData =>
        (Object.hasOwn(classes, classId) && classes[classId]) || createStudyClassData(),
    getUserRole: createDataGetter('userRole'),
    getClassParticipants: createDataGetter('participants'),
    getTeachers: createDataGetter('teachers'),
    getClassProperties: createDataGetter('classProperties'),
    /** Despite its name, returns a list with the publication that the class reads. */
    getReadingPlan: createDataGetter('course'),
    getStudentOfClass:
      (_state: State, store: Read) =>
      ({ classId, studentId }: ClassRequest & { studentId: string }): ParticipantProgress | null =>
        store.getters['StudyClassStore/getClassParticipants']({ classId }).find(
          ({ userId }) => userId === studentId,
        ) ?? null,
    getClassDetails:
      (_state: State, store: Read) =>
      (request: ClassRequest): StudyClassDetails =>
        createStudyClassDetails(store.getters['StudyClassStore/getClassProperties'](request)),
  },
  mutations: {
    fillClassData(state: State, { classId, data }: ClassRequest & { data: StudyClassData }): void {
      state.classes[classId] = data
    },
    clearClasses(state: State): void {
      state.classes = {}
    },
  },
  actions: {
    /** Rejects if the study class was not saved. */
    async createStudyClass(
      _store: Store,
      { studyClass }: { studyClass: StudyClassDraft },
    ): Promise<ServiceResponse> {
      const response = await RequestService.request('post', 'StudyClass', 'persist', {
        studyClass: { ...studyClass },
        type: 'createByClassId',
      })
      if (!response.ok) throw new Error(`The study class ${studyClass.classId} was not saved`)
      return response
    },

    cancelStudyClass: (
      _store: Store,
      { classId, comment = '' }: ClassRequest & { comment?: string },
    ): Promise<ServiceResponse> =>
      RequestService.request('post', 'StudyClass', 'cancelstudyclass', { classId, comment }),

    /** Loads a study class if necessary. Returns empty data if it does not exist. */
    async retrieveClassData(store: Store, { classId }: ClassRequest): Promise<StudyClassData> {
      if (!Object.hasOwn(store.state.classes, classId)) {
        const { data } = await RequestService.request<StudyClassDocument>('GET', 'StudyClass', 'info', {
          classId,
        })
        if (data?.classId) {
          const publication = store.getters['LibraryStore/getPublicationById'](data.publicationId)
          const record = createStudyClassData(data, publication, agentService.getOwner())
          store.commit('StudyClassStore/fillClassData', { classId, data: record })
        }
      }
      return store.getters['StudyClassStore/getClassData']({ classId })
    },

    async retrieveParticipantsOfClass(store: Store, request: ClassRequest): Promise<ParticipantProgress[]> {
      return (await store.dispatch('StudyClassStore/retrieveClassData', request)).participants
    },
  },

  onSignOut(store: Store): void {
    store.commit('StudyClassStore/clearClasses')
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    StudyClassStore: typeof StudyClassStore
  }
}
