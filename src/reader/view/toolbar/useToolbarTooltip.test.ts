import { expect, onTestFinished, test } from 'vitest'
import { h } from 'vue'
import Tooltip from '@/controls/menus/Tooltip.vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { useToolbarTooltip } from './useToolbarTooltip'

test('the tooltip appears directly above the toolbar, even if the user has scrolled', async () => {
  const store = createStoreForTest({ ContextStore: { getters: { getIsProgressbarCompact: () => false } } })
  const Toolbar = {
    setup() {
      const { tooltip, showTooltip } = useToolbarTooltip('book')
      const button = h('button', { id: 'resetProgressId', style: 'position: fixed; bottom: 0' })
      return () => [h('div', { onPointermove: showTooltip }, button), h(Tooltip, tooltip.value)]
    },
  }
  document.body.style.height = '5000px'
  onTestFinished(() => document.body.removeAttribute('style'))
  const { element } = await mountForTest(Toolbar, { store })
  window.scrollTo(0, 2000)
  const button = element.querySelector('button')!
  button.dispatchEvent(new PointerEvent('pointermove', { bubbles: true, pointerType: 'mouse' }))
  const getGap = () =>
    button.getBoundingClientRect().top -
    (element.querySelector('.tooltip')?.getBoundingClientRect().bottom ?? 0)
  await expect.poll(getGap).toBeCloseTo(16, 0)
})
