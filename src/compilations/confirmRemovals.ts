import { registerConfirmHandlers } from '@/controls/popups/confirmTasks'
import { CompilationItemTypes } from '@/core/constants/materials/CompilationItemTypes'
import type { AppStore } from '@/core/readerStore'
import type { ActionPayload } from '@/core/store'

/** The excerpt or section that the user wants to remove. */
type ItemToRemove = ActionPayload<'CompilationsStore/removeSelection'>

declare module '@/controls/popups/confirmTasks' {
  interface ConfirmTasks {
    [CompilationItemTypes.SELECTION]: ItemToRemove
    [CompilationItemTypes.SECTION]: ItemToRemove
  }
}

/** Called when the user has confirmed the question in the popup. */
const removeItem = (store: AppStore, { compilationId, paraId }: ItemToRemove): Promise<void> =>
  store.dispatch('CompilationsStore/removeSelection', { compilationId, paraId })

registerConfirmHandlers({
  [CompilationItemTypes.SELECTION]: removeItem,
  [CompilationItemTypes.SECTION]: removeItem,
})
