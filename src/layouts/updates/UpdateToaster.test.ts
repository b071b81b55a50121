/*
 * Follows an update of the desktop application from the first check to the user's answer, with a
 * bridge for tests in place of the desktop shell. Events fired on the bridge change the state in
 * `UpdateStore`, which decides whether the toaster is in the document; the commands sent back are
 * read from `bridge.send`. Store and document change asynchronously, so most expectations are
 * polled.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { mountForTest } from '@/layouts/mountForTest'
import UpdateToaster from '@/layouts/updates/UpdateToaster.vue'
import { createDesktopBridgeForTest } from '@/platform/shells/createDesktopBridgeForTest'

vi.mock('@/platform/ClientNodeContext', () => ({ ClientNodeContext: { os: 'OSX', isElectron: true } }))

afterEach(() => {
  delete window.desktopBridge
})

test('the desktop application offers a downloaded update on all pages except the sign-in page', async () => {
  const bridge = createDesktopBridgeForTest()
  // Must be set before mounting, which already sends the first check.
  window.desktopBridge = bridge
  const pause = vi.fn(async () => undefined)
  const store = createStoreForTest({
    ManagePopupStore,
    MediaDetectorStore,
    ContextStore: { getters: { isNative: () => true, inIframe: () => false, isElectron: () => true } },
    PlaybackStore: { actions: { pause } },
  })
  const { router, unmount } = await mountForTest(UpdateToaster, { store })
  const findToaster = (): Element | null => document.querySelector('.update-toaster-popup')
  expect(bridge.send).toHaveBeenCalledWith('check-for-updates')

  bridge.fire('update-available')
  await expect.poll(() => store.getters['UpdateStore/isDownloading']).toBe(true)
  // An available update is still being downloaded, so there is nothing to install yet.
  expect(findToaster()).toBeNull()
  bridge.fire('update-downloaded')
  await expect.poll(() => findToaster()?.textContent).toContain('New version')

  await router.push({ name: 'login' })
  await expect.poll(findToaster).toBeNull()
  // No new event is needed: the offer has remained in the store.
  await router.push({ name: 'library' })
  await expect.poll(findToaster).not.toBeNull()

  const buttons = [...(findToaster()?.querySelectorAll('button') ?? [])]
  buttons.find(({ textContent }) => textContent?.includes('Update now'))?.click()
  await expect.poll(() => bridge.send.mock.lastCall).toEqual(['do-update'])
  // `updateNow` waits for the narration to pause before it sends `do-update`, so the call has
  // already happened here.
  expect(pause).toHaveBeenCalledOnce()
  buttons.find(({ textContent }) => textContent?.includes('Remind me later'))?.click()
  await expect.poll(findToaster).toBeNull()
  unmount()
})
