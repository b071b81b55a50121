import { priorityContent } from '@/core/priorityContent'
import { firstScreen } from '@/core/firstScreen'
import { getLogger } from '@/core/logging/Logger'
import { logUncaughtErrors } from '@/core/logging/logUncaughtErrors'
import { getPageQuery } from '@/core/utilities/getPageQuery'
import { installConsoleSwitch } from '@/layouts/errors/installConsoleSwitch'
import { releaseDatabasesOnLeave } from '@/platform/releaseDatabasesOnLeave'
import { reloadImagesOnReturn } from '@/platform/reloadImagesOnReturn'
import { replaceBlockedStorage } from '@/platform/replaceBlockedStorage'
import { restoreScrollOnReturn } from '@/platform/restoreScrollOnReturn'
import { phoneShell } from '@/platform/shells/phoneShell'
import { addDevToolsShortcuts } from '@/start/device/addDevToolsShortcuts'
import { parseDeepLink } from '@/start/links/parseDeepLink'
import { whenRouterReady } from '@/start/links/whenRouterReady'
import { createApplication } from '@/start/stages/createApplication'

declare global {
  interface Window {
    /** The phone application calls this with the link that has opened it. */
    handleOpenURL(link: string): void
    /** Defined in index.html, so that it also works if the application's scripts have failed. */
    showStartFailure(): void
  }
}

logUncaughtErrors()
replaceBlockedStorage()
releaseDatabasesOnLeave()
reloadImagesOnReturn()
restoreScrollOnReturn()
installConsoleSwitch()
addDevToolsShortcuts()

window.handleOpenURL = (link) => {
  const url = parseDeepLink(link, location.href)
  if (!url) return
  location.replace(url)
  // `replace` changes only the hash, which does not load the page again.
  location.reload()
}

// Links in emails and on the website are only handled at the start. So if such a link is opened in a tab in which the
// application already runs, it starts again.
window.addEventListener('hashchange', ({ newURL }) => {
  // Only the hash, because the parameters before it were handled when this page was loaded.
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
