import { beforeEach, expect, test } from 'vitest'
import { getTestServer } from '../../../sample/server/testing/getTestServer'
import { AssetsManager } from '@/assets/AssetsManager'
import { FilesHandling } from '@/assets/files/FilesHandling'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { RestClient } from '@/data/RestClient'
import { DictionaryStore } from '@/dictionary/offline/DictionaryStore'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const server = getTestServer()
let store: RootStore

const serverUrl = `${location.origin}/server/`

/** As when the application starts. */
async function start(): Promise<void> {
  await AssetsManager.init({ downloadUrl: serverUrl, assetStretagy: AssetStrategy.OFFLINE_SOURCE })
  store = createStoreForTest({ DictionaryStore })
  await store.dispatch('DictionaryStore/downloadDict')
  await store.dispatch('DictionaryStore/uploadToMemoryIndexes')
}

async function lookUp(selectedText: string): Promise<string[]> {
  await store.dispatch('DictionaryStore/findShortDefinitionBySelection', { selectedText })
  const found = await store.dispatch('DictionaryStore/findShortDefinition', {
    word: store.getters['DictionaryStore/getCurrentWord'] ?? '',
    phrase: store.getters['DictionaryStore/getCurrentPhrase'] ?? '',
    dictType: 'Short',
  })
  return found?.definitions.map(({ id }) => id) ?? []
}

const takeAddresses = async (): Promise<string[]> =>
  (await server.call('consumeRequests')).map(({ url }) => url)

beforeEach(async () => {
  await server.startNewBackEnd()
  RestClient.init({ serverUrl, parameters: BuiltInConfiguration })
  await AssetsManager.init({ downloadUrl: serverUrl, assetStretagy: AssetStrategy.OFFLINE_SOURCE })
  RestClient.setRunId((await server.call('signIn', { id: 'reader' })).runId)
  await FilesHandling.removeAll(AssetSources.FS)
})

test('the dictionary comes to the device, and answers there when the server is gone', async () => {
  await start()
  await takeAddresses()
  expect(await lookUp('“Lanterns,”')).toEqual(['lantern'])
  expect(await lookUp('sword fight')).toEqual(['sword fight'])
  expect(await lookUp('tall herring')).toEqual(['tall'])
  expect((await takeAddresses()).filter((address) => !address.includes('/dict/definition'))).toEqual([])

  await server.call('setReachable', { isReachable: false })
  await start()
  expect(await lookUp('lanterns')).toEqual(['lantern'])
  expect(await lookUp('zzz')).toEqual([])
  await server.call('setReachable', { isReachable: true })
  OnlineStatusMonitor.setOnline()
})

test('who has nothing on the device is answered by the server', async () => {
  store = createStoreForTest({ DictionaryStore })
  expect(await lookUp('menders')).toEqual(['mender'])
  const answer = await store.dispatch('DictionaryStore/findFullDictionaryDefinition', {
    searchTerm: 'light',
    dictionaryId: 'learners-short',
  })
  expect(answer.dictionaryDefinition?.definitions?.[0]?.definition).toHaveLength(3)
  const shown = store.getters['DictionaryStore/getCurrentFullDefinition']
  expect(shown?.definitions.map(({ learnersTermInfo }) => learnersTermInfo?.PoS)).toEqual([
    'noun',
    'adjective',
    'verb',
  ])
})
