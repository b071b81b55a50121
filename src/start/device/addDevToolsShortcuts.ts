import { desktopShell } from '@/platform/shells/desktopShell'

const isDeveloperKey = ({ key, ctrlKey, shiftKey, metaKey, altKey }: KeyboardEvent): boolean =>
  key === 'F12' || (ctrlKey && shiftKey && key === 'I') || (metaKey && altKey && key === 'i')

/** The desktop application has no menu for its developer tools. */
export function addDevToolsShortcuts(): void {
  if (!desktopShell.isPresent()) return
  document.addEventListener('keyup', (event) => {
    if (isDeveloperKey(event)) desktopShell.send('toggle-dev-tools')
  })
}
