import { registerConfirmHandlers } from '@/controls/popups/confirmTasks'
import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import type { ActionPayload } from '@/core/store'

declare module '@/controls/popups/confirmTasks' {
  interface ConfirmTasks {
    [MaterialTypes.ESSAY_TASK]: ActionPayload<'MaterialsStore/deleteEssayTask'>['essay']
    [MaterialTypes.QUIZ]: ActionPayload<'MaterialsStore/deleteQuiz'>['quizToDelete']
    [MaterialTypes.FLASHCARD]: ActionPayload<'MaterialsStore/deleteFlashcard'>['flashcardToDelete']
  }
}

// After the user has confirmed a deletion, the popup calls the handler for this type of exercise.
registerConfirmHandlers({
  [MaterialTypes.ESSAY_TASK]: (store, essay) => store.dispatch('MaterialsStore/deleteEssayTask', { essay }),
  [MaterialTypes.QUIZ]: (store, quizToDelete) =>
    store.dispatch('MaterialsStore/deleteQuiz', { quizToDelete }),
  [MaterialTypes.FLASHCARD]: (store, flashcardToDelete) =>
    store.dispatch('MaterialsStore/deleteFlashcard', { flashcardToDelete }),
})
