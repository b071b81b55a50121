import { registerConfirmHandlers } from '@/controls/popups/confirmTasks'
import { CompilationItemTypes } from '@/core/constants/materials/CompilationItemTypes'
import type { AppStore } from '@/core/readerStore'
import type { ActionPayload } from '@/core/store'

type Removal = ActionPayload<'CompilationsStore/removeSelection'>

declare module '@/controls/popups/confirmTasks' {
  interface ConfirmTasks {
    [CompilationItemTypes.SELECTION]: Removal
    [CompilationItemTypes.SECTION]: Removal
  }
}

const remove = (store: AppStore, { compilationId, paraId }: Removal): Promise<void> =>
  store.dispatch('CompilationsStore/removeSelection', { compilationId, paraId })

registerConfirmHandlers({ [CompilationItemTypes.SELECTION]: remove, [CompilationItemTypes.SECTION]: remove })
