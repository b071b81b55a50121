import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { ContextService } from '@/start/context/ContextService'

beforeEach(() => localStorage.clear())
afterEach(() => vi.restoreAllMocks())

test('parameters that the configuration contains for a single application replace the shared ones', async () => {
  const { parameters } = await ContextService.init('Searcher')
  expect(parameters.fonts).toEqual({ customs: [] })
  expect(parameters).not.toHaveProperty('applicationSpecificConfigs')
  expect((await ContextService.init('reader')).parameters).toBe(BuiltInConfiguration)
})

test('without a built-in configuration, the configuration files from the server are merged with the settings of the deployment', async () => {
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
