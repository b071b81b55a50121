import type { AppMode } from '@/core/constants/application/AppModes'
import type { ActionStore } from '@/core/store'
import type { ParagraphMaterialView } from '@/materials/ParagraphMaterialView'

/** A study material of a paragraph. */
interface MaterialRecord {
  id: string
}

interface MaterialsRequest {
  bookId: string
}

type State = Record<string, never>

export const MaterialsStore = {
  state: (): State => ({}),
  getters: {
    getReqParams: (_state: State): MaterialsRequest | null => null,
    beforeParaMaterialsByParaId:
      (_state: State) =>
      (_paraId: string): ParagraphMaterialView[] | undefined =>
        undefined,
    afterParaMaterialsByParaId:
      (_state: State) =>
      (_paraId: string): ParagraphMaterialView[] | undefined =>
        undefined,
  },
  mutations: {},
  actions: {
    async initMaterials(
      _store: ActionStore<State>,
      _request: { paraNum?: number; appMode: AppMode; reqParams: MaterialsRequest },
    ): Promise<void> {},
    async clearMaterials(_store: ActionStore<State>): Promise<void> {},
    async changeEssayText(_store: ActionStore<State>, _change: { essay: MaterialRecord }): Promise<void> {},
    async completeEssay(_store: ActionStore<State>, _change: { essay: MaterialRecord }): Promise<void> {},
    async deleteEssayTask(_store: ActionStore<State>, _task: { essay: MaterialRecord }): Promise<void> {},
    async deleteQuiz(_store: ActionStore<State>, _task: { quizToDelete: MaterialRecord }): Promise<void> {},
    async deleteFlashcard(
      _store: ActionStore<State>,
      _task: { flashcardToDelete: MaterialRecord },
    ): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    MaterialsStore: typeof MaterialsStore
  }
}
