import type { ChangeTaskType } from '@/core/constants/materials/ChangeTaskTypes'
import type { MaterialType } from '@/core/constants/materials/MaterialTypes'

/** What a study material between the paragraphs asks for. */
export interface MaterialEvent {
  materialType: MaterialType
  materialData: { id: string; paragraphId?: string }
  /** None from a paragraph note, which is only ever edited. */
  task?: ChangeTaskType
  /** The press on a paragraph note, beside which its editor opens. */
  eventData?: MouseEvent
}
