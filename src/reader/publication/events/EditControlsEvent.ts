import type { CompilationEditEvents } from '@/reader/parts/CompilationEditEvents'

interface MovedItem {
  paraId: string
  /** Of a section that is not saved yet. */
  clientSortId?: string
}

export interface EditMenuContext {
  /** Class of the controls beside which the menu opens. */
  selector: string
  paraId: string
  direction: string
}

/** What the controls of a compilation's item ask for. */
export type EditControlsEvent =
  | { type: typeof CompilationEditEvents.MOVE_UP | typeof CompilationEditEvents.MOVE_DOWN; data: MovedItem }
  | { type: typeof CompilationEditEvents.OPEN_MENU; data: EditMenuContext }
