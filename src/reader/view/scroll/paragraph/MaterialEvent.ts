import type { ChangeTaskType } from '@/core/constants/materials/ChangeTaskTypes'
import type { MaterialType } from '@/core/constants/materials/MaterialTypes'

/** What a study material between the paragraphs asks for. */
export interface MaterialEvent {
  materialType: MaterialType
  task: ChangeTaskType
  materialData: { id: string }
}
