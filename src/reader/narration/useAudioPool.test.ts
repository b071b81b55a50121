import { beforeEach, expect, test } from 'vitest'
import { nextTick, shallowRef } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { mountForTest } from '@/layouts/mountForTest'
import { type AudioPool, useAudioPool } from '@/reader/narration/useAudioPool'

/** The names of the audio files by paragraph id. */
const audioFiles = shallowRef<Record<string, string>>({})
let slowLoading = PromiseUtils.createDeferred()
let pool: AudioPool

const getLoadedUrls = () => pool.links.value.map(({ src }) => src)

beforeEach(async () => {
  audioFiles.value = { para_1: 'slow', para_2: 'fox' }
  slowLoading = PromiseUtils.createDeferred()
  const store = createStoreForTest({
    PlaybackStore: { getters: { getPreloadCount: () => 1 } },
    PublicationStore: {
      getters: { getAudioLinks: () => () => audioFiles.value },
      actions: {
        getAudioSourceLink: async (_store, { paraId }) => {
          const name = audioFiles.value[paraId] ?? ''
          if (name === 'slow') await slowLoading.promise
          return `data:${name}`
        },
      },
    },
  })
  const setup = () => {
    pool = useAudioPool(() => 'book')
    return () => null
  }
  await mountForTest({ setup }, { store })
})

test('audio that arrives late does not replace that of the paragraph that the user has chosen since', async () => {
  const firstRequest = pool.loadAudio('para_1')
  await pool.loadAudio('para_2')
  slowLoading.resolve()
  await firstRequest
  expect(getLoadedUrls()).toEqual(['data:fox'])
})

test('if editing a compilation moves another excerpt to a position, the old audio of that position is not played', async () => {
  await pool.loadAudio('para_2')
  audioFiles.value = { para_2: 'owl' }
  await nextTick()
  expect(getLoadedUrls()).toEqual([''])
  await pool.loadAudio('para_2')
  expect(getLoadedUrls()).toEqual(['data:owl'])
})

test('if the audio of a paragraph could not be loaded, the next attempt requests it again', async () => {
  slowLoading.reject(new Error('offline'))
  await expect(pool.loadAudio('para_1')).rejects.toThrow('offline')
  slowLoading = PromiseUtils.createDeferred()
  slowLoading.resolve()
  await pool.loadAudio('para_1')
  expect(getLoadedUrls()).toEqual(['data:slow'])
})
