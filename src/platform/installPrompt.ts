import { shallowRef } from 'vue'

interface InstallPromptEvent extends Event {
  prompt(): Promise<unknown>
  userChoice: Promise<{ outcome: 'accepted' | 'dismissed' }>
}

const promptEvent = shallowRef<InstallPromptEvent>()

window.addEventListener('beforeinstallprompt', (event) => {
  event.preventDefault()
  promptEvent.value = event as InstallPromptEvent
})
window.addEventListener('appinstalled', () => (promptEvent.value = undefined))

/**
 * The browser's own dialog to install the application. The browser can offer it at any time. The offer is kept until
 * the user clicks the install button.
 */
export const installPrompt = {
  isSupported: (): boolean => 'BeforeInstallPromptEvent' in window || 'onbeforeinstallprompt' in window,
  isOffered: (): boolean => promptEvent.value !== undefined,
  async show(): Promise<void> {
    const event = promptEvent.value
    if (!event) return
    await event.prompt()
    const { outcome } = await event.userChoice
    if (outcome === 'accepted' && promptEvent.value === event) promptEvent.value = undefined
  },
}
