import { afterEach, expect, test } from 'vitest'
import { createDesktopBridgeForTest } from '@/platform/shells/createDesktopBridgeForTest'
import { ElectronBridge } from '@/platform/shells/ElectronBridge'

afterEach(() => {
  delete window.desktopBridge
})

test('only links leave the desktop shell', async () => {
  const bridge = createDesktopBridgeForTest()
  window.desktopBridge = bridge
  const size = { width: 600, height: 400 }
  await ElectronBridge.openExternal('file:///etc/hosts')
  expect(ElectronBridge.openExternalPopup('file:///etc/hosts', size)).toBeUndefined()
  await ElectronBridge.openExternal('https://a.example/')
  ElectronBridge.openExternalPopup('https://a.example/', size)
  expect(bridge.openExternal.mock.calls).toEqual([['https://a.example/']])
  expect(bridge.openWindow.mock.calls).toEqual([['https://a.example/', size]])
})

test('in a browser the shell is missed, not silently passed over', async () => {
  await expect(ElectronBridge.openExternal('https://a.example/')).rejects.toThrow('desktop shell')
})
