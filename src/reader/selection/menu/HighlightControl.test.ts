import { expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { mountForTest } from '@/layouts/mountForTest'
import { AnnotationCategory } from '@/materials/records/AnnotationCategory'
import HighlightControl from './HighlightControl.vue'

function touch(target: Element, type: string, clientX = 0): void {
  const touches = [new Touch({ identifier: 0, target, clientX })]
  target.dispatchEvent(new TouchEvent(type, { touches }))
}

test.each<[string, number, (button: Element) => void]>([
  ['a long press with a trembling finger shows', 1, (button) => touch(button, 'touchmove', 5)],
  [
    'a long press that the phone itself recognises earlier shows',
    1,
    (button) => {
      button.dispatchEvent(new PointerEvent('pointercancel'))
      touch(button, 'touchcancel')
    },
  ],
  ['a slow swipe over the menu does not show', 0, (button) => touch(button, 'touchmove', 30)],
  ['a short tap does not show', 0, (button) => touch(button, 'touchend')],
])('%s all categories', async (_title, runCount, continueTouch) => {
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
  touch(button, 'touchstart')
  continueTouch(button)
  await PromiseUtils.wait(600)
  expect(actions).toHaveLength(runCount)
})
