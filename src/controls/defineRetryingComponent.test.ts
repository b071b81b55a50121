import { expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { defineRetryingComponent } from '@/controls/defineRetryingComponent'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

test('a component whose code could not be loaded appears when the device is online again', async () => {
  // Vue only uses `default` if the object looks like a module.
  const button = { default: { render: () => 'Save for offline' }, [Symbol.toStringTag]: 'Module' }
  const load = vi.fn().mockRejectedValueOnce(new TypeError('Failed to fetch')).mockResolvedValue(button)
  const SaveButton = defineRetryingComponent(load)
  const onError = vi.fn()
  const app = createApp({ render: () => h('main', ['The text. ', h(SaveButton)]) })
  app.config.errorHandler = onError
  const root = document.createElement('div')
  app.mount(root)
  await expect
    .poll(() => {
      OnlineStatusMonitor.setOnline()
      return root.textContent
    })
    .toBe('The text. Save for offline')
  expect(load).toHaveBeenCalledTimes(2)
  expect(onError).not.toHaveBeenCalled()
  app.unmount()
})
