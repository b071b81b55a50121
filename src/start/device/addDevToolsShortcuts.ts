import { desktopShell } from '@/platform/shells/desktopShell'

const isDevToolsShortcut = ({ key, ctrlKey, shiftKey, metaKey, altKey }: KeyboardEvent): boolean =>
  key === 'F12' || (ctrlKey && shiftKey && key === 'I') || (metaKey && altKey && key === 'i')

/** Lets the usual keys open the developer tools of the desktop application, which has no menu for them. */
export function addDevToolsShortcuts(): void {
  if (!desktopShell.isPresent()) return
  document.addEventListener('keyup', (event) => {
    if (isDevToolsShortcut(event)) desktopShell.send('toggle-dev-tools')
  })
}
