import { expect, test, vi } from 'vitest'
import { reloadImagesOnReturn } from '@/platform/reloadImagesOnReturn'

test('when the user returns with "Back", only images that have not loaded are loaded again', async () => {
  reloadImagesOnReturn()
  const pixel = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw=='
  const [onLoad, onError] = [vi.fn(), vi.fn()]
  for (const src of [pixel, 'data:image/gif,canceled']) {
    document.body.append(Object.assign(new Image(), { src, onload: onLoad, onerror: onError }))
  }
  await expect.poll(() => [onLoad.mock.calls.length, onError.mock.calls.length]).toEqual([1, 1])
  window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }))
  await expect.poll(() => onError).toHaveBeenCalledTimes(2)
  expect(onLoad).toHaveBeenCalledTimes(1)
})
