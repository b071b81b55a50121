import type { CompilationEditEvents } from '@/reader/parts/CompilationEditEvents'

interface MovedItem {
  paraId: string
  /** The temporary id of a section that has not been saved yet. */
  clientSortId?: string
}

export interface EditMenuContext {
  /** The id of the button at which the menu opens. */
  selector: string
  paraId: string
  /** The writing direction of the excerpt, "ltr" or "rtl". */
  direction: string
}

/** Emitted by the controls with which the user edits an excerpt or a section of a compilation. */
export type EditControlsEvent =
  | { type: typeof CompilationEditEvents.MOVE_UP | typeof CompilationEditEvents.MOVE_DOWN; data: MovedItem }
  | { type: typeof CompilationEditEvents.OPEN_MENU; data: EditMenuContext }
