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

test.each([
  ['can be played while the server offers speech', true, 1],
  ['cannot be played if the server offers no speech', false, 0],
])('an annotation without narration %s', async (_title, isPollyEnabled, buttonCount) => {
  const store = createStoreForTest({
    AnnotationsStore,
    ContextStore: { getters: { isOnline: () => true, isPollyEnabled: () => isPollyEnabled } },
    LibraryStore: { getters: { getPublicationById: () => () => null } },
    OpenParameterStore: { getters: { getPublicationId: () => 'b' } },
    PlaybackStore: { getters: { getIsTtsCase: () => () => true } },
    PublicationStore: { getters: { isElementVoiced: () => () => false } },
  })
  const props = { annotation: new AnnotationMaterial({ id: 'a', start: '1.0', end: '1.9' }) }
  const { element } = await mountForTest(AnnotationAudioButton, { store, props })
  expect(element.querySelectorAll('.btn-play')).toHaveLength(buttonCount)
})
