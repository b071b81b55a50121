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

test('the desktop shell finds an update, and the toaster offers it except where people sign in', async () => {
  const bridge = createDesktopBridgeForTest()
  window.desktopBridge = bridge
  const pause = vi.fn(async () => undefined)
  const store = createStoreForTest({
    ManagePopupStore,
    MediaDetectorStore,
    ContextStore: { getters: { isNative: () => true, inIframe: () => false, isElectron: () => true } },
    PlaybackStore: { actions: { pause } },
  })
  const { router, unmount } = await mountForTest(UpdateToaster, { store })
  const toaster = (): Element | null => document.querySelector('.update-toaster-popup')
  expect(bridge.send).toHaveBeenCalledWith('check-for-updates')

  bridge.fire('update-available')
  await expect.poll(() => store.getters['UpdateStore/isDownloading']).toBe(true)
  expect(toaster()).toBeNull()
  bridge.fire('update-downloaded')
  await expect.poll(() => toaster()?.textContent).toContain('New version')

  await router.push({ name: 'login' })
  await expect.poll(toaster).toBeNull()
  await router.push({ name: 'library' })
  await expect.poll(toaster).not.toBeNull()

  const buttons = [...(toaster()?.querySelectorAll('button') ?? [])]
  buttons.find(({ textContent }) => textContent?.includes('Update now'))?.click()
  await expect.poll(() => bridge.send.mock.lastCall).toEqual(['do-update'])
  expect(pause).toHaveBeenCalledOnce()
  buttons.find(({ textContent }) => textContent?.includes('Remind me later'))?.click()
  await expect.poll(toaster).toBeNull()
  unmount()
})
