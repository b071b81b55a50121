import type { Component } from 'vue'
import type { MaterialType } from '@/core/constants/materials/MaterialTypes'

/** A study material as it stands before or after a paragraph. */
export interface ParagraphMaterialView {
  id: string
  type: MaterialType
  /** Takes this record as "material-view" and raises "materialEvent". */
  component: Component
}
