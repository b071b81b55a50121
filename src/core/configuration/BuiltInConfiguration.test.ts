import { expect, test } from 'vitest'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'

test('addresses on the own server are absolute, at any depth, and end as readers of them expect', () => {
  const { serverUrl, agent, clientReaderUrl, EpubConfig } = BuiltInConfiguration
  expect(serverUrl).toBe(`${location.origin}/server/`)
  expect(clientReaderUrl).toBe(`${location.origin}/`)
  expect(agent.url).toBe(`${location.origin}/server/db`)
  expect(serverUrl + EpubConfig.UsersPath).toBe(`${location.origin}/server/rest/user`)
})
