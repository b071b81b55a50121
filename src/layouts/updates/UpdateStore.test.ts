/*
 * Runs the update store as on an iOS phone whose own version is 1.0. The spied `HttpClient.get`
 * supplies the latest version, and the results are read from the store's getters and the mocked
 * error toaster. Fake timers let a test move the clock by hours or a day, because the store and
 * `UpdateScheduler` both compare `Date.now()`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import type { Context } from '@/core/configuration/Context'
import { AppConstants } from '@/core/constants/AppConstants'
import { createStoreForTest } from '@/core/createStoreForTest'
import { createResponseForTest } from '@/data/createResponseForTest'
import { HttpClient } from '@/data/HttpClient'
import { UpdateScheduler } from '@/layouts/updates/UpdateScheduler'
import { UpdateStore } from '@/layouts/updates/UpdateStore'

vi.mock('@/platform/ClientNodeContext', () => ({ ClientNodeContext: { os: 'iOS', isElectron: false } }))

/**
 * Must equal the period of the automatic check in `UpdateScheduler`, 3 * 60 * 60,000 ms, which is
 * not exported.
 */
const THREE_HOURS = 10_800_000

const request = vi.spyOn(HttpClient, 'get')
const openErrorToaster = vi.fn(async () => undefined)

const mockLatestVersion = (iosVersion: string): void =>
  void request.mockResolvedValue(createResponseForTest({ iosVersion }))

function createStore() {
  const context: Context = {
    parameters: { ...BuiltInConfiguration, version: '1.0' },
    serverUrl: '/server/',
    downloadUrl: '/server/',
    mode: 'reader',
    systemLanguage: 'en',
    assetStretagy: 'offlineSource',
    initErrors: [],
  }
  return createStoreForTest({
    UpdateStore,
    ContextStore: { getters: { contextGetter: () => context } },
    ManagePopupStore: {
      actions: { startLoader: async () => undefined, finishLoader: async () => undefined, openErrorToaster },
    },
  })
}

beforeEach(() => {
  vi.useFakeTimers()
  request.mockReset()
  openErrorToaster.mockClear()
})

afterEach(() => {
  // The schedules are in a map of the module, which the tests share. They are cleared before the
  // real timers return, because the fake `clearInterval` belongs to the timers that were set.
  UpdateScheduler.stopAutoChecker()
  UpdateScheduler.clearScheduler('reminder')
  vi.useRealTimers()
})

test('a postponed update is offered again after a day, or when the user checks for updates', async () => {
  mockLatestVersion('2.0')
  const store = createStore()
  const isOffered = (): boolean => store.getters['UpdateStore/isUpdateAvailable']
  await store.dispatch('UpdateStore/checkForUpdates')
  expect(isOffered()).toBe(true)
  await store.dispatch('UpdateStore/remindLater')
  // This check finds 2.0 again, but `remindAt` is still in the future, so the update stays hidden.
  await store.dispatch('UpdateStore/checkForUpdates')
  expect(isOffered()).toBe(false)
  // The last tick of the reminder comes exactly at the due time. The scheduler and the comparison
  // with `remindAt` both accept equal times, so the check runs and the offer returns.
  await vi.advanceTimersByTimeAsync(AppConstants.DAY_IN_MS)
  expect(isOffered()).toBe(true)

  await store.dispatch('UpdateStore/remindLater')
  await store.dispatch('UpdateStore/manualCheckForUpdates')
  expect(isOffered()).toBe(true)
  expect(openErrorToaster).not.toHaveBeenCalled()
})

test('only an update check that the user has started reports that it failed or found nothing', async () => {
  const store = createStore()
  request.mockRejectedValue(new Error('no network'))
  // An automatic check turns the failed request into "not available", which shows no message. A
  // manual check passes `UPDATE_ERROR` instead.
  await store.dispatch('UpdateStore/checkForUpdates')
  expect(openErrorToaster).not.toHaveBeenCalled()
  await store.dispatch('UpdateStore/manualCheckForUpdates')
  mockLatestVersion('1.0')
  await store.dispatch('UpdateStore/manualCheckForUpdates')
  // The second argument of each call is the action's payload; the first is the store.
  expect(openErrorToaster.mock.calls.map(([, toaster]: unknown[]) => toaster)).toEqual([
    { text: 'UpdatesReminder.error' },
    { text: 'UpdatesReminder.notAvailable' },
  ])
  expect(store.getters['UpdateStore/isCheckingForUpdate']).toBe(false)
})

test('a phone that slept when an update check was due runs it after waking up', async () => {
  mockLatestVersion('1.0')
  await createStore().dispatch('UpdateStore/runAutoUpdater')
  // Changes the clock without running timers, as when a device sleeps. One millisecond is still
  // missing until the check is due.
  vi.setSystemTime(Date.now() + THREE_HOURS - 1)
  document.dispatchEvent(new Event('resume'))
  expect(request).not.toHaveBeenCalled()
  vi.setSystemTime(Date.now() + 1)
  document.dispatchEvent(new Event('resume'))
  expect(request).toHaveBeenCalledOnce()
  // The check on waking up started a new period of three hours. The 18th tick of ten minutes
  // reaches its end, so there is exactly one more request.
  await vi.advanceTimersByTimeAsync(THREE_HOURS)
  expect(request).toHaveBeenCalledTimes(2)
})
