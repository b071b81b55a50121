import { shallowRef } from 'vue'

interface InstallPromptEvent extends Event {
  prompt(): Promise<unknown>
  userChoice: Promise<{ outcome: 'accepted' | 'dismissed' }>
}

const offer = shallowRef<InstallPromptEvent>()

window.addEventListener('beforeinstallprompt', (event) => {
  event.preventDefault()
  offer.value = event as InstallPromptEvent
})
window.addEventListener('appinstalled', () => (offer.value = undefined))

/** The browser's own offer to install the application: it comes unasked and is kept until somebody wants it. */
export const installPrompt = {
  isSupported: (): boolean => 'BeforeInstallPromptEvent' in window || 'onbeforeinstallprompt' in window,
  isOffered: (): boolean => offer.value !== undefined,
  async show(): Promise<void> {
    const event = offer.value
    if (!event) return
    await event.prompt()
    const { outcome } = await event.userChoice
    if (outcome === 'accepted' && offer.value === event) offer.value = undefined
  },
}
