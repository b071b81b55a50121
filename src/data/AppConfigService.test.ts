import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AppConfigService } from '@/data/AppConfigService'

const url = 'https://server.example/artifacts.json'
const links = { android: 'a', ios: '', electron_win: '', electron_linux: '', electron_mac: '' }
const installers = { qor: { artifacts: links }, vorla: { artifacts: links } }

const answerWith = (body: string) =>
  vi.spyOn(window, 'fetch').mockImplementation(async () => new Response(body))

beforeEach(() => localStorage.clear())
afterEach(() => vi.restoreAllMocks())

test('the last good list of installers is kept', async () => {
  answerWith('<h1>Sign in to the network</h1>')
  expect(await AppConfigService.loadArtifactUrlConfig(url)).toBeUndefined()
  expect(AppConfigService.getCachedArtifactConfig()).toBeUndefined()

  answerWith(JSON.stringify(installers))
  expect(await AppConfigService.loadArtifactUrlConfig(url)).toEqual(installers)

  answerWith('')
  expect(await AppConfigService.loadArtifactUrlConfig(url)).toBeUndefined()
  expect(AppConfigService.getCachedArtifactConfig()).toEqual(installers)
})

test.each([
  ['https://server.example/', 'https://server.example/reader/config/product/app/app-shared.json'],
  ['', '../reader/config/product/app/app-shared.json'],
])('the configuration on the server "%s" lies at %s', async (serverUrl, address) => {
  const fetched = answerWith('{}')
  await AppConfigService.loadSharedParameters(serverUrl, 'Reader')
  expect(fetched.mock.calls[0]?.[0]).toBe(address)
})
