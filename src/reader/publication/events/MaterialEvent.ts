import type { ChangeTaskType } from '@/core/constants/materials/ChangeTaskTypes'
import type { MaterialType } from '@/core/constants/materials/MaterialTypes'

/** Emitted by a study material between the paragraphs, when the user wants to open or change it. */
export interface MaterialEvent {
  materialType: MaterialType
  materialData: { id: string; paragraphId?: string }
  /** Undefined for a paragraph note, because it can only be edited. */
  task?: ChangeTaskType
  /** The click on a paragraph note. The editor opens next to it. */
  eventData?: MouseEvent
}
