import { CompilationItemTypes } from '@/core/constants/materials/CompilationItemTypes'
import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { getLogger } from '@/core/logging/Logger'
import type { ActionPayload, AppStore } from '@/core/store'

interface Deletions {
  [MaterialTypes.ESSAY_TASK]: ActionPayload<'MaterialsStore/deleteEssayTask'>['essay']
  [MaterialTypes.QUIZ]: ActionPayload<'MaterialsStore/deleteQuiz'>['quizToDelete']
  [MaterialTypes.FLASHCARD]: ActionPayload<'MaterialsStore/deleteFlashcard'>['flashcardToDelete']
  [CompilationItemTypes.SELECTION]: ActionPayload<'CompilationsStore/removeSelection'>
  [CompilationItemTypes.SECTION]: ActionPayload<'CompilationsStore/removeSelection'>
}

/** What the confirmation popup asks about; without a type it only asks. */
export type ConfirmTask =
  | { [Type in keyof Deletions]: { type: Type; data: Deletions[Type] } }[keyof Deletions]
  | { type?: undefined; data?: undefined }

export type ConfirmContext = {
  contentImage?: string
  title?: string
  message?: string
  primaryLabel?: string
} & ConfirmTask

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    ConfirmPopup: ConfirmContext
  }
}

const logger = getLogger('appPopupMixin')

/** Does what the user has just confirmed; nobody waits for it. */
export function processConfirm(store: AppStore, { type, data }: ConfirmTask): void {
  switch (type) {
    case MaterialTypes.ESSAY_TASK:
      void store.dispatch('MaterialsStore/deleteEssayTask', { essay: data })
      break
    case MaterialTypes.QUIZ:
      void store.dispatch('MaterialsStore/deleteQuiz', { quizToDelete: data })
      break
    case MaterialTypes.FLASHCARD:
      void store.dispatch('MaterialsStore/deleteFlashcard', { flashcardToDelete: data })
      break
    case CompilationItemTypes.SELECTION:
    case CompilationItemTypes.SECTION: {
      const { compilationId, paraId } = data
      void store.dispatch('CompilationsStore/removeSelection', { compilationId, paraId })
      break
    }
    default:
      logger.warn(`Unsupported confirmHandler task type: ${type}`)
  }
}
