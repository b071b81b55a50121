import type { AnalyticsTransport } from '@/platform/analytics/AnalyticsTransport'
import { loadScript } from '@/platform/loadScript'

declare global {
  interface Window {
    /** The commands for the analytics tag. The HTML page can already contain some. */
    dataLayer?: unknown[]
  }
}

const TAG_URL = 'https://www.googletagmanager.com/gtag/js'

/** Adds a command for the analytics tag. The tag only accepts `arguments` objects, not arrays. */
function pushCommand(..._command: unknown[]): void {
  // eslint-disable-next-line prefer-rest-params
  window.dataLayer?.push(arguments)
}

/** Omits the first empty field and all fields after it, so that events stay comparable with older ones. */
function createEventParameters(category: string, fields: [name: string, value: unknown][]): object {
  const firstEmpty = fields.findIndex(([, value]) => !value)
  const filled = firstEmpty < 0 ? fields : fields.slice(0, firstEmpty)
  return { ...Object.fromEntries(filled), event_category: category }
}

/** Sends events with the analytics tag for web pages. The desktop application uses it, too. */
export const createWebAnalytics = (measurementId: string): AnalyticsTransport => ({
  start() {
    // If the tag cannot be loaded, its commands stay in the queue without an effect.
    if (measurementId) {
      loadScript(`${TAG_URL}?id=${encodeURIComponent(measurementId)}`).catch(() => undefined)
    }
    window.dataLayer ??= []
    pushCommand('js', new Date())
    pushCommand('config', measurementId)
  },
  sendEvent(category, action, label, value) {
    const fields: [string, unknown][] = [
      ['event_action', action],
      ['event_label', label],
      ['value', value],
    ]
    pushCommand('event', category, createEventParameters(category, fields))
  },
  sendPageView(path, title) {
    pushCommand('config', measurementId, { page_title: title, page_path: path })
  },
})
