import { afterEach, expect, test } from 'vitest'
import { createDesktopBridgeForTest } from '@/platform/shells/createDesktopBridgeForTest'
import { ElectronBridge } from '@/platform/shells/ElectronBridge'

afterEach(() => {
  delete window.desktopBridge
})

test('the desktop application opens web links, but no files', async () => {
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

test('in a browser, openExternal rejects', async () => {
  await expect(ElectronBridge.openExternal('https://a.example/')).rejects.toThrow('desktop shell')
})
