import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { PublicationsLoaderFSService as loader } from '@/library/loading/PublicationsLoaderFSService'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'

const load = async () =>
  (await loader.getPublicationsData({ publicationsTypes: ['Book', 'SuggestedBook'] }, vi.fn()))
    .publicationsData

test('each user has a catalogue of his own, and who asks earlier waits for it', async () => {
  vi.spyOn(FeatureDetectorService, 'getDetections').mockResolvedValue({
    indexDB: true,
    filesystem: true,
    hasTouchEvents: false,
  })
  const early = loader.savePublicationData(
    'books',
    reactive({ id: 'a', language: 'en', cover: { small: 'x' } }),
  )
  loader.setUserId('anna')
  await early
  await loader.savePublicationData('books', { id: 'b' })
  const annas = { en: [{ id: 'a', language: 'en', cover: { small: 'x' } }], common: [{ id: 'b' }] }
  expect(await load()).toEqual(annas)
  expect(loader.setUserId('bo')).toBe(true)
  expect(await load()).toEqual({})
  loader.setUserId('anna')
  expect(await load()).toEqual(annas)
})
