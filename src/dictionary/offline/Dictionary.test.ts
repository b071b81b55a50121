/*
 * Mounts `Dictionary.vue` with a store in which the download stays pending until the test resolves
 * it. Two words are selected in the meantime, and a replaced `findShortDefinition` records what is
 * looked up.
 */
import { expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import Dictionary from '@/dictionary/offline/Dictionary.vue'
import { DictionaryStore } from '@/dictionary/offline/DictionaryStore'
import { mountForTest } from '@/layouts/mountForTest'

test('of the words that are selected before the dictionary is ready, only the last one is looked up', async () => {
  const download = PromiseUtils.createDeferred()
  const searchedWords: string[] = []
  const store = createStoreForTest({
    DictionaryStore: {
      ...DictionaryStore,
      actions: {
        ...DictionaryStore.actions,
        downloadDict: () => download.promise,
        uploadToMemoryIndexes: async () => undefined,
        findShortDefinition: async (_store, { word }) => {
          searchedWords.push(word)
          return null
        },
      },
    },
  })
  await mountForTest(Dictionary, { store })
  for (const selectedText of ['lantern', 'mast'])
    await store.dispatch('DictionaryStore/findShortDefinitionBySelection', { selectedText })
  expect(searchedWords).toEqual([])
  // Each selection has only overwritten the word and the phrase in the store, so "mast" has
  // already replaced "lantern" when the download ends.
  download.resolve()
  await expect.poll(() => searchedWords).toEqual(['mast'])
})
