import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import type { AnalyticsEvent } from '@/platform/analytics/AnalyticsTransport'
import { GoogleAnalyticsUtils } from '@/platform/analytics/GoogleAnalyticsUtils'
import { ClientNodeContext } from '@/platform/ClientNodeContext'

const initAnalytics = (googleID = '') =>
  GoogleAnalyticsUtils.init({
    parameters: { ...BuiltInConfiguration, googleAnalyitics: { enabled: true, googleID } },
  })
const findScripts = () => document.querySelectorAll('script[src*="/gtag/js"]')
/** Returns the commands for the analytics tag, without the first two, which `init` adds. */
const getCommands = () =>
  (window.dataLayer ?? []).slice(2).map((command) => Array.from(command as ArrayLike<unknown>))

beforeEach(() => {
  delete window.dataLayer
  vi.spyOn(document.head, 'append').mockImplementation(() => undefined)
})
afterEach(() => {
  ClientNodeContext.isDevice = false
  delete window.phoneAnalytics
  vi.restoreAllMocks()
})

test('without a measurement id, analytics loads no script, and sends events only after it was enabled', () => {
  initAnalytics()
  GoogleAnalyticsUtils.trackEvent('book', 'x')
  expect(findScripts()).toHaveLength(0)
  expect(document.head.append).not.toHaveBeenCalled()
  expect(getCommands()).toEqual([])
  GoogleAnalyticsUtils.changeIsAnalyticsEnabled(true)
  GoogleAnalyticsUtils.trackEvent('book', 'x')
  expect(getCommands()).toHaveLength(1)
})

test.each<{ event: AnalyticsEvent; fields: object }>([
  { event: ['book', 'x', '', 5], fields: { event_action: 'x' } },
  { event: ['book'], fields: {} },
  { event: ['book', 'x', 140, 'Fox'], fields: { event_action: 'x', event_label: 140, value: 'Fox' } },
])('trackEvent sends only the fields of $event before the first empty one', ({ event, fields }) => {
  initAnalytics('G-1')
  GoogleAnalyticsUtils.trackEvent(...event)
  expect(getCommands()).toEqual([['event', 'book', { ...fields, event_category: 'book' }]])
  expect(document.head.append).toHaveBeenCalledOnce()
})

test('the phone application uses its own plug-in, and a missing or failing plug-in causes no error', () => {
  ClientNodeContext.isDevice = true
  const logEvent = vi.fn()
  initAnalytics('G-1')
  GoogleAnalyticsUtils.trackEvent('book')
  window.phoneAnalytics = { logEvent }
  GoogleAnalyticsUtils.trackEvent('readerSettings', 'toggleMarginNotes', 'On', 'lost')
  const parameters = { category: 'toggleMarginNotes', label: 'On', os: ClientNodeContext.os }
  expect(logEvent.mock.calls).toEqual([['readerSettings', parameters]])
  logEvent.mockImplementation(() => {
    throw new Error('broken')
  })
  GoogleAnalyticsUtils.trackPageView('/fox/', 'Fox')
  expect(logEvent).toHaveBeenLastCalledWith('page_view', { page_title: 'Fox', page_location: '/fox/' })
  expect(window.dataLayer).toBeUndefined()
})
