import { onScopeDispose } from 'vue'

const editors = new Set<() => boolean>()

/** While the editor has unsaved text, going back must not take it away. */
export function keepUnsavedText(isUnsaved: () => boolean): void {
  editors.add(isUnsaved)
  onScopeDispose(() => editors.delete(isUnsaved))
}

export const hasUnsavedText = (): boolean => [...editors].some((isUnsaved) => isUnsaved())
