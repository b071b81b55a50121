import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { PublicationsLoaderFSService as loader } from '@/library/loading/PublicationsLoaderFSService'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'

const load = async () =>
  (await loader.getPublicationsData({ publicationsTypes: ['Book', 'SuggestedBook'] }, vi.fn()))
    .publicationsData

test('each user has their own records, and a record saved before the first `setUserId` waits for it', async () => {
  vi.spyOn(FeatureDetectorService, 'getDetections').mockResolvedValue({
    indexDB: true,
    filesystem: true,
    hasTouchEvents: false,
  })
  const saving = loader.savePublicationData(
    'books',
    reactive({ id: 'a', language: 'en', cover: { small: 'x' } }),
  )
  loader.setUserId('anna')
  await saving
  await loader.savePublicationData('books', { id: 'b' })
  const recordsOfAnna = { en: [{ id: 'a', language: 'en', cover: { small: 'x' } }], common: [{ id: 'b' }] }
  expect(await load()).toEqual(recordsOfAnna)
  expect(loader.setUserId('bo')).toBe(true)
  expect(await load()).toEqual({})
  loader.setUserId('anna')
  expect(await load()).toEqual(recordsOfAnna)
})
