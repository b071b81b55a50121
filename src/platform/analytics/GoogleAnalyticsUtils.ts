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
  const isPhone = ClientNodeContext.isDevice && !ClientNodeContext.isElectron
  const transport = isPhone ? phoneAnalytics : createWebAnalytics(googleID)
  return { isEnabled: enabled && Boolean(googleID), transport }
}

/** Counting is never worth a failure of what is counted. */
function attempt(send: () => void): void {
  try {
    send()
  } catch (error) {
    logger.warn(`An analytics event was lost: ${error}`)
  }
}

/** Nothing is queued: what comes too early, or while this is switched off, is lost. */
export const GoogleAnalyticsUtils = {
  init({ parameters }: Pick<Context, 'parameters'>): void {
    try {
      sender = createSender(parameters.googleAnalyitics)
      sender.transport.start()
      console.log('Google analytics initialized')
    } catch (error) {
      logger.error(`Unable to init Google Analytics. Error: ${error}`)
    }
  },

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
    if (isEnabled) attempt(() => transport.sendEvent(...event))
  },

  trackPageView(path: string, title: string): void {
    if (sender?.isEnabled) attempt(() => sender?.transport.sendPageView(path, title))
  },
}
