import { expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { defineRetryingComponent } from '@/controls/defineRetryingComponent'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

test('a part whose code does not come leaves the page alone, and comes when the network is back', async () => {
  const button = { default: { render: () => 'Save for offline' }, [Symbol.toStringTag]: 'Module' }
  const load = vi.fn().mockRejectedValueOnce(new TypeError('Failed to fetch')).mockResolvedValue(button)
  const Late = defineRetryingComponent(load)
  const fail = vi.fn()
  const app = createApp({ render: () => h('main', ['The text. ', h(Late)]) })
  app.config.errorHandler = fail
  const root = document.createElement('div')
  app.mount(root)
  await expect
    .poll(() => {
      OnlineStatusMonitor.setOnline()
      return root.textContent
    })
    .toBe('The text. Save for offline')
  expect(load).toHaveBeenCalledTimes(2)
  expect(fail).not.toHaveBeenCalled()
  app.unmount()
})
