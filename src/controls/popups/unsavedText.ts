import { onScopeDispose } from 'vue'
import { desktopShell } from '@/platform/shells/desktopShell'

const editors = new Set<() => boolean>()

export const hasUnsavedText = (): boolean => [...editors].some((isUnsaved) => isUnsaved())

/** The browser asks before it closes the page; a desktop shell would just not close it. */
function askToStay(event: Event): void {
  if (hasUnsavedText() && !desktopShell.isPresent()) event.preventDefault()
}

/** While the editor has unsaved text, neither going back nor a reload takes it away unasked. */
export function keepUnsavedText(isUnsaved: () => boolean): void {
  editors.add(isUnsaved)
  addEventListener('beforeunload', askToStay)
  onScopeDispose(() => {
    editors.delete(isUnsaved)
    if (!editors.size) removeEventListener('beforeunload', askToStay)
  })
}
