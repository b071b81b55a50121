import type { CompilationDetails } from '@/compilations/CompilationView'
import type { PopupNames } from '@/core/constants/navigation/PopupNames'
import type { CompilationSelection } from '@/reader/publication/CompilationSelection'

interface ExcerptsToAdd {
  selection: CompilationSelection | CompilationSelection[]
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    [PopupNames.ADD_TO_COMPILATION_POPUP]: { data: ExcerptsToAdd }
    [PopupNames.CREATE_COMPILATION_POPUP]: { data?: ExcerptsToAdd }
    [PopupNames.COMPILATION_ITEM_MENU]: {
      /** A CSS selector for the element at which the menu opens. */
      activatorSelector: string
      compilation: CompilationDetails & { id: string }
      /** The same as `compilation.audio`. Only set in the reader, where the menu offers the audio as a file. */
      audio?: boolean
    }
    [PopupNames.COMPILATION_COVER_CHANGER_POPUP]: { compilation: CompilationDetails }
    [PopupNames.COMPILATION_DELETE_POPUP]: { compilation: CompilationDetails }
    [PopupNames.COMPILATION_MAKE_DEFAULT_POPUP]: { compilation: CompilationDetails }
    [PopupNames.CREATE_SECTION_POPUP]: { compilationId: string }
    /** `paraId` is the paragraph to move. */
    [PopupNames.MOVE_TO_SECTION_POPUP]: { paraId: string }
  }
}
