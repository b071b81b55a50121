import { priorityContent } from '@/core/priorityContent'
import { firstScreen } from '@/core/firstScreen'
import { getLogger } from '@/core/logging/Logger'
import { getPageQuery } from '@/core/utilities/getPageQuery'
import { installConsoleSwitch } from '@/layouts/errors/installConsoleSwitch'
import { replaceBlockedStorage } from '@/platform/replaceBlockedStorage'
import { phoneShell } from '@/platform/shells/phoneShell'
import { addDevToolsShortcuts } from '@/start/device/addDevToolsShortcuts'
import { parseDeepLink } from '@/start/links/parseDeepLink'
import { whenRouterReady } from '@/start/links/whenRouterReady'
import { createApplication } from '@/start/stages/createApplication'

declare global {
  interface Window {
    /** The phone package calls it with the link that opened the application. */
    handleOpenURL(link: string): void
    /** Of the host page, which needs nothing that may have failed to start. */
    showStartFailure(): void
  }
}

replaceBlockedStorage()
installConsoleSwitch()
addDevToolsShortcuts()

window.handleOpenURL = (link) => {
  const address = parseDeepLink(link, location.href)
  if (!address) return
  location.replace(address)
  // Only the hash part differs, which alone would not start the application anew.
  location.reload()
}

/** The link of a mail or of a static page, opened where the application runs already: only a start follows it. */
window.addEventListener('hashchange', ({ newURL }) => {
  // What stands before the hash part was followed when this page started.
  const { taskConfirmationHashCode, uri, connect } = getPageQuery(new URL(newURL).hash)
  if (taskConfirmationHashCode || uri || connect) location.reload()
})

async function start(): Promise<void> {
  try {
    const { app, router } = createApplication()
    await whenRouterReady(router)
    app.mount('#application')
    performance.mark('firstScreen')
    void priorityContent.whenLoaded().then(firstScreen.resolve)
  } catch (error) {
    getLogger('start').error('The application did not start:', error)
    window.showStartFailure()
  }
}

phoneShell.whenReady(() => void start())
