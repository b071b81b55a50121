import type { AnalyticsTransport } from '@/platform/analytics/AnalyticsTransport'
import { ClientNodeContext } from '@/platform/ClientNodeContext'

declare global {
  interface Window {
    /** The analytics plug-in of the phone package. */
    phoneAnalytics?: { logEvent(name: string, parameters: object): void }
  }
}

function logEvent(name: string, parameters: object, loggedValues: unknown[]): void {
  if (!window.phoneAnalytics) {
    console.log('Firebase plugin is not initialized')
    return
  }
  console.log(`GA Firebase Tracking: ${loggedValues.join(', ')}`)
  window.phoneAnalytics.logEvent(name, parameters)
}

/** Sends events with the analytics plug-in of the phone application. */
export const phoneAnalytics: AnalyticsTransport = {
  start() {},
  sendEvent(category, action, label) {
    // The category is the name of the event. So the parameter that is called `category` contains the action.
    const parameters = { category: action, label, os: ClientNodeContext.os }
    logEvent(category, parameters, [category, action, label])
  },
  sendPageView(path, title) {
    logEvent('page_view', { page_title: title, page_location: path }, [path, title])
  },
}
