/*
 * Runs the real store actions against a test server, with a dictionary on the device and without
 * one. Each test begins with a new back end, a new sign-in and no stored files, and then creates
 * its own store. Lookups go through the same two actions in both cases, so the results can be
 * compared directly.
 */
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

/** Downloads the dictionary and loads its index, as the application does when it starts. */
async function prepareDictionary(): Promise<void> {
  await AssetsManager.init({ downloadUrl: serverUrl, assetStretagy: AssetStrategy.OFFLINE_SOURCE })
  store = createStoreForTest({ DictionaryStore })
  // The order matters: `downloadDict` sets the data provider and fills the list of dictionaries,
  // from which `uploadToMemoryIndexes` takes the ids.
  await store.dispatch('DictionaryStore/downloadDict')
  await store.dispatch('DictionaryStore/uploadToMemoryIndexes')
}

/** Returns the ids of the entries that are found for the selected text. */
async function lookUp(selectedText: string): Promise<string[]> {
  // This only sets the word and the phrase, which the next action receives from the getters.
  await store.dispatch('DictionaryStore/findShortDefinitionBySelection', { selectedText })
  const found = await store.dispatch('DictionaryStore/findShortDefinition', {
    word: store.getters['DictionaryStore/getCurrentWord'] ?? '',
    phrase: store.getters['DictionaryStore/getCurrentPhrase'] ?? '',
    dictType: 'Short',
  })
  return found?.definitions.map(({ id }) => id) ?? []
}

/** Returns the URLs that the server has received since the last call. */
const consumeRequestedUrls = async (): Promise<string[]> =>
  (await server.call('consumeRequests')).map(({ url }) => url)

beforeEach(async () => {
  await server.startNewBackEnd()
  RestClient.init({ serverUrl, parameters: BuiltInConfiguration })
  await AssetsManager.init({ downloadUrl: serverUrl, assetStretagy: AssetStrategy.OFFLINE_SOURCE })
  RestClient.setRunId((await server.call('signIn', { id: 'reader' })).runId)
  await FilesHandling.removeAll(AssetSources.FS)
})

test('the dictionary is downloaded, and finds words even if the server is unreachable', async () => {
  await prepareDictionary()
  // Discards the requests of the download, so that the check below sees only those of the lookups.
  await consumeRequestedUrls()
  expect(await lookUp('“Lanterns,”')).toEqual(['lantern'])
  expect(await lookUp('sword fight')).toEqual(['sword fight'])
  // The phrase "tall herring" has no entry, so the first word is looked up instead.
  expect(await lookUp('tall herring')).toEqual(['tall'])
  // Every lookup also asks the server for definitions, even if the device has the word. No other
  // request may occur.
  expect((await consumeRequestedUrls()).filter((url) => !url.includes('/dict/definition'))).toEqual([])

  await server.call('setReachable', { isReachable: false })
  // The new store starts with an empty list of dictionaries, which now has to come from the copy
  // on the device.
  await prepareDictionary()
  expect(await lookUp('lanterns')).toEqual(['lantern'])
  expect(await lookUp('zzz')).toEqual([])
  await server.call('setReachable', { isReachable: true })
  OnlineStatusMonitor.setOnline()
})

test('without a downloaded dictionary, words are looked up on the server', async () => {
  // Nothing fills the list of dictionaries here, so the lookup has no downloaded ids to search and
  // depends on the server's answer.
  store = createStoreForTest({ DictionaryStore })
  expect(await lookUp('menders')).toEqual(['mender'])
  const response = await store.dispatch('DictionaryStore/findFullDictionaryDefinition', {
    searchTerm: 'light',
    dictionaryId: 'learners-short',
  })
  expect(response.dictionaryDefinition?.definitions?.[0]?.definition).toHaveLength(3)
  const fullDefinition = store.getters['DictionaryStore/getCurrentFullDefinition']
  expect(fullDefinition?.definitions.map(({ learnersTermInfo }) => learnersTermInfo?.PoS)).toEqual([
    'noun',
    'adjective',
    'verb',
  ])
})
