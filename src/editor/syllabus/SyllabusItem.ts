import type { StoredSyllabusItem } from '@/editor/syllabus/StoredSyllabus'

/** An item of a syllabus. An item whose type this version of the application does not know is saved again unchanged. */
export class SyllabusItem {
  readonly id: string
  readonly type: string
  readonly text: string
  // The following fields only concern the display. `SyllabusItems` sets them, depending on the item's type and
  // position.
  componentName = ''
  isFirst = false
  isLast = false
  /** Whether there is a button for editing the texts of the item. */
  isEditabel = false

  constructor(protected readonly stored: StoredSyllabusItem) {
    this.id = stored.id
    this.type = stored.type
    this.text = stored.text ?? ''
  }

  setComponentName(componentName: string): void {
    this.componentName = componentName
  }
  setIsFirst(isFirst: boolean): void {
    this.isFirst = isFirst
  }
  setIsLast(isLast: boolean): void {
    this.isLast = isLast
  }
  setIsEditabel(isEditabel: boolean): void {
    this.isEditabel = isEditabel
  }

  toStored(): StoredSyllabusItem {
    return { ...this.stored }
  }
}
