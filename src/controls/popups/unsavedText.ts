import { onScopeDispose, shallowReactive } from 'vue'
import type { PopupName } from '@/core/constants/navigation/PopupNames'
import { desktopShell } from '@/platform/shells/desktopShell'

interface EditorOptions {
  /** The text is stored on the device as a draft, so it survives a reload. */
  isDraftSaved?: boolean
  /** The editor is part of the page. By default, it is in a popup, which going back must not close. */
  isPage?: boolean
  /** The popup that contains the editor. Needed if other popups can open above it. */
  popup?: PopupName
}

interface Editor extends EditorOptions {
  isUnsaved: () => boolean
}

const editors = shallowReactive(new Set<Editor>())

export const hasUnsavedText = (): boolean => [...editors].some(({ isUnsaved }) => isUnsaved())

/** Whether unsaved text would be lost if the browser reloaded or closed the page. */
export const wouldReloadLoseText = (): boolean =>
  [...editors].some(({ isUnsaved, isDraftSaved }) => !isDraftSaved && isUnsaved())

/** Whether a popup contains unsaved text, so that going back must not close it. Without a name, checks all popups. */
export const hasUnsavedTextInPopup = (name?: PopupName): boolean =>
  [...editors].some(({ isPage, popup, isUnsaved }) => {
    // An editor that does not name its popup may be in any of them.
    const isInPopup = !isPage && (!name || !popup || popup === name)
    return isInPopup && isUnsaved()
  })

/** Makes the browser ask before it closes the page. The desktop application would not ask, but refuse to close. */
function onBeforeUnload(event: Event): void {
  if (wouldReloadLoseText() && !desktopShell.isPresent()) event.preventDefault()
}

/** Registers an editor for as long as its component exists. The user is asked before its unsaved text is lost. */
export function protectUnsavedText(isUnsaved: () => boolean, options: EditorOptions = {}): void {
  const editor = { isUnsaved, ...options }
  editors.add(editor)
  addEventListener('beforeunload', onBeforeUnload)
  onScopeDispose(() => {
    editors.delete(editor)
    if (!editors.size) removeEventListener('beforeunload', onBeforeUnload)
  })
}
