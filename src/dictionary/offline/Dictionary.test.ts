import { expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import Dictionary from '@/dictionary/offline/Dictionary.vue'
import { DictionaryStore } from '@/dictionary/offline/DictionaryStore'
import { mountForTest } from '@/layouts/mountForTest'

test('when the dictionary is ready, only the last word that was selected before is looked up', async () => {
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
  download.resolve()
  await expect.poll(() => searchedWords).toEqual(['mast'])
})
