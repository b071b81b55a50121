import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { ContextService } from '@/start/context/ContextService'

const root = document.documentElement

beforeEach(() => {
  localStorage.clear()
  root.removeAttribute('dir')
})
afterEach(() => vi.restoreAllMocks())

test.each([
  ['ar-EG', null, 'rtl'],
  ['en-US', 'fa', 'rtl'],
  ['ar', 'english', ''],
  ['AR', null, ''],
  ['he-IL', null, ''],
])('the browser speaks %s, %s is stored: the page is written %s', async (browser, stored, dir) => {
  vi.spyOn(navigator, 'languages', 'get').mockReturnValue([browser])
  if (stored) localStorage.setItem('systemLanguage', stored)
  await ContextService.init('reader')
  expect(root.dir).toBe(dir)
})

test('the section of an application takes the place of the shared parameters', async () => {
  const { parameters } = await ContextService.init('Searcher')
  expect(parameters.fonts).toEqual({ customs: [] })
  expect(parameters).not.toHaveProperty('applicationSpecificConfigs')
  expect((await ContextService.init('reader')).parameters).toBe(BuiltInConfiguration)
})

test('a build without a configuration merges those of the server, the deployment last', async () => {
  const files: Record<string, object> = {
    'app-shared.json': {
      supportedLanguages: ['en', 'de'],
      defaultLanguage: 'en',
      agent: { dump: 'data/', url: '-' },
    },
    'app-client.json': { supportedLanguages: ['en'] },
  }
  vi.spyOn(window, 'fetch').mockImplementation(async (url) => {
    expect(url).toMatch(`${BuiltInConfiguration.serverUrl}reader/config/product/app/app-`)
    return Response.json(files[String(url).split('/').pop() ?? ''])
  })
  const { parameters } = await ContextService.init('Reader', null)
  expect(parameters).toMatchObject({
    supportedLanguages: ['en'],
    agent: { dump: 'data/', url: BuiltInConfiguration.agent.url },
  })
})
