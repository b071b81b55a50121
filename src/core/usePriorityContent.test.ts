import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { priorityContent } from '@/core/priorityContent'
import { usePriorityContent } from '@/core/usePriorityContent'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

test.each<[string, (cover: HTMLImageElement, leave: () => void) => unknown]>([
  ['the visible cover has loaded', (cover) => cover.dispatchEvent(new Event('load'))],
  ['the visible cover has failed to load', (cover) => cover.dispatchEvent(new Event('error'))],
  ['three seconds have passed', () => vi.advanceTimersByTimeAsync(3000)],
  ['the user has left the page', (_cover, leavePage) => leavePage()],
])('less urgent requests start after the text is loaded and %s', async (_title, endWaiting) => {
  vi.useFakeTimers()
  const page = document.createElement('main')
  const cover = '<img width="60" height="90">'
  // Only the first cover is visible.
  page.innerHTML = `<div style="height: 200vh">${cover}<i style="visibility: hidden">${cover}</i></div>${cover}`
  document.body.append(page)
  onTestFinished(() => {
    vi.useRealTimers()
    page.remove()
  })
  const text = PromiseUtils.createDeferred()
  const scope = effectScope()
  scope.run(() => usePriorityContent()(text.promise))
  let isLoaded = false
  void priorityContent.whenLoaded().then(() => (isLoaded = true))
  text.resolve()
  await vi.advanceTimersByTimeAsync(200)
  expect(isLoaded).toBe(false)
  await endWaiting(page.querySelector('img') as HTMLImageElement, () => scope.stop())
  await vi.advanceTimersByTimeAsync(0)
  expect(isLoaded).toBe(true)
})
