import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AppConfigService } from '@/data/AppConfigService'

const url = 'https://server.example/artifacts.json'
const urls = { android: 'a', ios: '', electron_win: '', electron_linux: '', electron_mac: '' }
const installers = { qor: { artifacts: urls }, vorla: { artifacts: urls } }

const respondWith = (body: string) =>
  vi.spyOn(window, 'fetch').mockImplementation(async () => new Response(body))

beforeEach(() => localStorage.clear())
afterEach(() => vi.restoreAllMocks())

test('the last valid list of installers stays cached when a later request fails', async () => {
  respondWith('<h1>Sign in to the network</h1>')
  expect(await AppConfigService.loadArtifactUrlConfig(url)).toBeUndefined()
  expect(AppConfigService.getCachedArtifactConfig()).toBeUndefined()

  respondWith(JSON.stringify(installers))
  expect(await AppConfigService.loadArtifactUrlConfig(url)).toEqual(installers)

  respondWith('')
  expect(await AppConfigService.loadArtifactUrlConfig(url)).toBeUndefined()
  expect(AppConfigService.getCachedArtifactConfig()).toEqual(installers)
})

test('a list of installers that cannot be cached, because the device is full, is still returned', async () => {
  respondWith(JSON.stringify(installers))
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  expect(await AppConfigService.loadArtifactUrlConfig(url)).toEqual(installers)
})

test.each([
  ['https://server.example/', 'https://server.example/reader/config/product/app/app-shared.json'],
  ['', '../reader/config/product/app/app-shared.json'],
])('for the server URL "%s", the configuration is loaded from %s', async (serverUrl, configUrl) => {
  const fetchSpy = respondWith('{}')
  await AppConfigService.loadSharedParameters(serverUrl, 'Reader')
  expect(fetchSpy.mock.calls[0]?.[0]).toBe(configUrl)
})
