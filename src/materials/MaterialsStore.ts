import type { ActionStore } from '@/core/store'
import type { ParagraphMaterialView } from '@/materials/ParagraphMaterialView'

/** A study material of a paragraph. */
interface MaterialRecord {
  id: string
}

type State = Record<string, never>

export const MaterialsStore = {
  state: (): State => ({}),
  getters: {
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
