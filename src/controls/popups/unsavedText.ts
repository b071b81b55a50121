import { onScopeDispose } from 'vue'
import { desktopShell } from '@/platform/shells/desktopShell'

interface Editor {
  isUnsaved: () => boolean
  /** What is typed is there again after a reload. */
  isDraftKept?: boolean
}

const editors = new Set<Editor>()

export const hasUnsavedText = (): boolean => [...editors].some(({ isUnsaved }) => isUnsaved())

/** The browser asks before it closes the page; a desktop shell would just not close it. */
function askToStay(event: Event): void {
  const isTextAtRisk = [...editors].some(({ isUnsaved, isDraftKept }) => !isDraftKept && isUnsaved())
  if (isTextAtRisk && !desktopShell.isPresent()) event.preventDefault()
}

/** While the editor has unsaved text, neither going back nor a reload takes it away unasked. */
export function keepUnsavedText(isUnsaved: () => boolean, { isDraftKept = false } = {}): void {
  const editor = { isUnsaved, isDraftKept }
  editors.add(editor)
  addEventListener('beforeunload', askToStay)
  onScopeDispose(() => {
    editors.delete(editor)
    if (!editors.size) removeEventListener('beforeunload', askToStay)
  })
}
