import type { Context } from '@/core/configuration/Context'
import { getLogger } from '@/core/logging/Logger'
import type { AnalyticsEvent, AnalyticsTransport } from '@/platform/analytics/AnalyticsTransport'
import { createWebAnalytics } from '@/platform/analytics/createWebAnalytics'
import { phoneAnalytics } from '@/platform/analytics/phoneAnalytics'
import { ClientNodeContext } from '@/platform/ClientNodeContext'

interface Sender {
  isEnabled: boolean
  transport: AnalyticsTransport
}

const logger = getLogger('GoogleAnalyticsUtils')
let sender: Sender | undefined

function createSender({ enabled, googleID }: Context['parameters']['googleAnalyitics']): Sender {
  const transport = ClientNodeContext.isDevice ? phoneAnalytics : createWebAnalytics(googleID)
  return { isEnabled: enabled && Boolean(googleID), transport }
}

/** An error in the analytics must not affect the feature that is tracked. */
function sendSafely(send: () => void): void {
  try {
    send()
  } catch (error) {
    logger.warn(`An analytics event could not be sent: ${error}`)
  }
}

/**
 * Tracks what users do. Events are dropped before `init` and while analytics is disabled. Developers can follow them in
 * the console. The logger is only used for errors, because it also sends its messages to the server.
 */
export const GoogleAnalyticsUtils = {
  init({ parameters }: Pick<Context, 'parameters'>): void {
    try {
      sender = createSender(parameters.googleAnalyitics)
      // Also needed while analytics is disabled: `changeIsAnalyticsEnabled` can enable it later.
      sender.transport.start()
      console.log('Google analytics initialized')
    } catch (error) {
      logger.error(`Unable to init Google Analytics. Error: ${error}`)
    }
  },

  /** Unlike `init`, does not check `googleID`: analytics can be enabled even if the configuration contains none. */
  changeIsAnalyticsEnabled(isEnabled: boolean): void {
    if (sender) sender.isEnabled = isEnabled
  },

  trackEvent(...event: AnalyticsEvent): void {
    if (!sender) {
      console.log('GA Context is not initialized')
      return
    }
    console.log('GA Tracking: ', event)
    const { isEnabled, transport } = sender
    if (isEnabled) sendSafely(() => transport.sendEvent(...event))
  },

  trackPageView(path: string, title: string): void {
    if (sender?.isEnabled) sendSafely(() => sender?.transport.sendPageView(path, title))
  },
}
