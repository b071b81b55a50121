import { onScopeDispose, shallowReactive } from 'vue'
import type { PopupName } from '@/core/constants/navigation/PopupNames'
import { desktopShell } from '@/platform/shells/desktopShell'

interface EditorOptions {
  /** What is typed is there again after a reload. */
  isDraftSaved?: boolean
  /** It is the page itself. Any other one is a popup, which stays when somebody goes back. */
  isPage?: boolean
  /** The popup that it is, when others open above it. */
  popup?: PopupName
}

interface Editor extends EditorOptions {
  isUnsaved: () => boolean
}

const editors = shallowReactive(new Set<Editor>())

export const hasUnsavedText = (): boolean => [...editors].some(({ isUnsaved }) => isUnsaved())

/** Whether somebody who leaves the page would lose what he has typed. */
export const wouldReloadLoseText = (): boolean =>
  [...editors].some(({ isUnsaved, isDraftSaved }) => !isDraftSaved && isUnsaved())

/** It stays until its own buttons close it; what lies above it does not. */
export const hasUnsavedTextInPopup = (top?: PopupName): boolean =>
  [...editors].some(({ isPage, popup = top, isUnsaved }) => !isPage && (!top || popup === top) && isUnsaved())

/** The browser asks before it closes the page; a desktop shell would just not close it. */
function askToStay(event: Event): void {
  if (wouldReloadLoseText() && !desktopShell.isPresent()) event.preventDefault()
}

/** While the editor has unsaved text, neither going back nor a reload takes it away unasked. */
export function protectUnsavedText(isUnsaved: () => boolean, options: EditorOptions = {}): void {
  const editor = { isUnsaved, ...options }
  editors.add(editor)
  addEventListener('beforeunload', askToStay)
  onScopeDispose(() => {
    editors.delete(editor)
    if (!editors.size) removeEventListener('beforeunload', askToStay)
  })
}
