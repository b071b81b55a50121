import type { CompilationSource } from '@/compilations/CompilationView'
import type { PopupNames } from '@/core/constants/navigation/PopupNames'
import type { CompilationSelection } from '@/reader/publication/CompilationSelection'

interface SelectionToAdd {
  selection: CompilationSelection | CompilationSelection[]
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    [PopupNames.ADD_TO_COMPILATION_POPUP]: { data: SelectionToAdd }
    [PopupNames.CREATE_COMPILATION_POPUP]: { data?: SelectionToAdd }
    [PopupNames.COMPILATION_ITEM_MENU]: {
      /** The popup opens at this element. */
      activatorSelector: string
      compilation: CompilationSource & { id: string }
      audio?: boolean
    }
    [PopupNames.COMPILATION_COVER_CHANGER_POPUP]: { compilation: CompilationSource }
    [PopupNames.COMPILATION_DELETE_POPUP]: { compilation: CompilationSource }
    [PopupNames.COMPILATION_MAKE_DEFAULT_POPUP]: { compilation: CompilationSource }
    [PopupNames.CREATE_SECTION_POPUP]: { compilationId: string }
    /** Of the excerpt to move. */
    [PopupNames.MOVE_TO_SECTION_POPUP]: { paraId: string }
  }
}
