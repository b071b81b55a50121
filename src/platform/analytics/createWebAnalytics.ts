import type { AnalyticsTransport } from '@/platform/analytics/AnalyticsTransport'
import { loadScript } from '@/platform/loadScript'

declare global {
  interface Window {
    /** The queue of the analytics tag; a page may bring one with commands in it. */
    dataLayer?: unknown[]
  }
}

const TAG_ADDRESS = 'https://www.googletagmanager.com/gtag/js'

/** The tag tells a command from other entries by its being an argument list. */
function push(..._command: unknown[]): void {
  // eslint-disable-next-line prefer-rest-params
  window.dataLayer?.push(arguments)
}

/** Fields up to the first one that is missing or empty; the tag has always been given no others. */
function describeEvent(category: string, fields: [name: string, value: unknown][]): object {
  const end = fields.findIndex(([, value]) => !value)
  return { ...Object.fromEntries(end < 0 ? fields : fields.slice(0, end)), event_category: category }
}

/** The analytics tag of web pages, which the desktop application uses too. */
export const createWebAnalytics = (measurementId: string): AnalyticsTransport => ({
  start() {
    // Without the tag the queue only fills.
    if (measurementId) {
      loadScript(`${TAG_ADDRESS}?id=${encodeURIComponent(measurementId)}`).catch(() => undefined)
    }
    window.dataLayer ??= []
    push('js', new Date())
    push('config', measurementId)
  },
  sendEvent(category, action, label, value) {
    const fields: [string, unknown][] = [
      ['event_action', action],
      ['event_label', label],
      ['value', value],
    ]
    push('event', category, describeEvent(category, fields))
  },
  sendPageView(path, title) {
    push('config', measurementId, { page_title: title, page_path: path })
  },
})
