import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { AnnotationsStore } from '@/materials/AnnotationsStore'
import AnnotationAudioButton from '@/materials/info/AnnotationAudioButton.vue'
import { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

test('closing the info popup stops the audio, even if the user has switched to another annotation', async () => {
  const store = createStoreForTest({
    AnnotationsStore,
    BookStore: { getters: { getParaLanguage: () => () => 'en' } },
    ContextStore: { getters: { isOnline: () => true } },
    LibraryStore: { getters: { getPublicationById: () => () => null } },
    OpenParameterStore: { getters: { getPublicationId: () => 'b' } },
    PlaybackStore: { getters: { getIsTtsCase: () => () => false } },
    PublicationStore: { getters: { isElementVoiced: () => () => true } },
  })
  const [first, second] = ['a', 'b'].map((id) => new AnnotationMaterial({ id, start: '1.0', end: '1.9' }))
  const props = reactive({ annotation: first })
  const { element, unmount } = await mountForTest(AnnotationAudioButton, { store, props })
  const getPlayingId = () => store.getters['AnnotationsStore/getPlayingAnnId']()
  element.querySelector('button')?.click()
  await expect.poll(getPlayingId).toBe('a')
  props.annotation = second
  await expect.poll(() => element.querySelector('.btn-play')).not.toBeNull()
  unmount()
  expect(getPlayingId()).toBe('')
})
