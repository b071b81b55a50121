import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { AppConstants } from '@/core/constants/AppConstants'
import { mountForTest } from '@/layouts/mountForTest'
import { createMaterialsForTest } from '@/materials/createMaterialsForTest'
import AnnotationSidebar from '@/materials/margin/AnnotationSidebar.vue'
import { deserialize, type InTextRangeLocator } from '@/reader/text/LocatorModel'

test('a new note appears in the text and in the margin, and both show when it is changed or deleted', async () => {
  // On a narrower screen, there is no margin.
  await page.viewport(1000, 800)
  const { store, bookId, load } = createMaterialsForTest()
  await load()
  const paragraph = h(
    'p',
    { id: 'para_1', 'data-ww': '', [AppConstants.YRN_ID_ATTRIBUTE]: 'a' },
    'The quick fox',
  )
  const item = () =>
    h('div', { class: 'item', style: 'display: flex' }, [
      h('div', [paragraph]),
      h(AnnotationSidebar, { bookId, showSidebar: true }),
    ])
  const { element } = await mountForTest(item, { store })
  const getMarkedText = () => element.querySelector('[data-annotation-id]')?.textContent
  const getMarkerLabel = () => element.querySelector('.annotation-sidebar button')?.ariaLabel

  const locator = deserialize('1.3.8') as InTextRangeLocator
  await store.dispatch('AnnotationsStore/processAddAnnotation', { locator, note: '<p>sly</p>' })
  await expect.poll(() => [getMarkedText(), getMarkerLabel()]).toEqual(['quick', 'Note: sly'])
  const [annotation] = store.getters['AnnotationsStore/getFlattenedAnnListViews'](bookId)
  await store.dispatch('AnnotationsStore/processChangeAnnotation', { annotation, note: '<p>old</p>' })
  await expect.poll(getMarkerLabel).toBe('Note: old')
  await store.dispatch('AnnotationsStore/deleteAnnotation', { annotation: annotation! })
  await expect.poll(() => [getMarkedText(), getMarkerLabel()]).toEqual([undefined, undefined])
})
