import { expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { mountForTest } from '@/layouts/mountForTest'
import { AnnotationCategory } from '@/materials/records/AnnotationCategory'
import HighlightControl from './HighlightControl.vue'

test.each([
  ['a long press shows', 'pointermove', 1],
  ['a swipe, with which the browser scrolls the menu, does not show', 'pointercancel', 0],
])('%s all categories', async (_title, eventAfterTouch, runCount) => {
  const store = createStoreForTest({
    CategoriesStore: {
      getters: {
        getShownCategories: () => [new AnnotationCategory({ id: 1 })],
        getAnnClassByCategoryId: () => () => '',
      },
    },
    ReadingSettingsStore: { getters: { isNightTheme: () => false } },
  })
  const actions: unknown[] = []
  const props = { onRun: (action: unknown) => actions.push(action) }
  const { element } = await mountForTest(HighlightControl, { store, props })
  const button = element.querySelector('.active-category')!
  button.dispatchEvent(new TouchEvent('touchstart'))
  button.dispatchEvent(new PointerEvent(eventAfterTouch))
  await PromiseUtils.wait(600)
  expect(actions).toHaveLength(runCount)
})
