import { expect, test } from 'vitest'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'

test('URLs on the server of the application are absolute, also in nested records', () => {
  const { serverUrl, agent, clientReaderUrl, EpubConfig } = BuiltInConfiguration
  expect(serverUrl).toBe(`${location.origin}/server/`)
  expect(clientReaderUrl).toBe(`${location.origin}/`)
  expect(agent.url).toBe(`${location.origin}/server/db`)
  expect(serverUrl + EpubConfig.UsersPath).toBe(`${location.origin}/server/rest/user`)
})
