import { desktopShell } from '@/platform/shells/desktopShell'
import { phoneShell } from '@/platform/shells/phoneShell'

const messengerProtocols = ['tg:', 'viber:']

/** Opens a messenger application with a message. Only pass URLs that the application has built itself. */
export function openMessenger(url: string): void {
  if (!messengerProtocols.includes(new URL(url).protocol))
    throw new Error('The URL does not belong to a messenger')
  if (desktopShell.isPresent()) void desktopShell.openExternal(url)
  // `_system` makes the phone application open the URL outside its own window. Browsers need a new window, because some
  // of them replace the page with an error if the messenger is not installed.
  else window.open(url, phoneShell.isPresent() ? '_system' : '_blank')
}
