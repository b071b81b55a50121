import { desktopShell } from '@/platform/shells/desktopShell'
import { phoneShell } from '@/platform/shells/phoneShell'

const messengers = ['tg:', 'viber:']

/** Hands a message to an application of the system. Only for addresses that this code has built itself. */
export function openMessenger(address: string): void {
  if (!messengers.includes(new URL(address).protocol)) throw new Error('No address of a messenger')
  if (desktopShell.isPresent()) void desktopShell.openExternal(address)
  // A window of its own: without such an application some browsers show an error in place of the page.
  else window.open(address, phoneShell.isPresent() ? '_system' : '_blank')
}
