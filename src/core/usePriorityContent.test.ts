import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { priorityContent } from '@/core/priorityContent'
import { usePriorityContent } from '@/core/usePriorityContent'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

test.each<[string, (cover: HTMLImageElement, leave: () => void) => unknown]>([
  ['the cover has come', (cover) => cover.dispatchEvent(new Event('load'))],
  ['the cover was lost', (cover) => cover.dispatchEvent(new Event('error'))],
  ['the cover has hung for three seconds', () => vi.advanceTimersByTimeAsync(3000)],
  ['the reader has left', (_, leave) => leave()],
])('what can wait begins after the text, when %s', async (_, end) => {
  vi.useFakeTimers()
  const page = document.createElement('main')
  const picture = '<img width="60" height="90">'
  // Nobody sees the other two.
  page.innerHTML = `<div style="height: 200vh">${picture}<i style="visibility: hidden">${picture}</i></div>${picture}`
  document.body.append(page)
  onTestFinished(() => {
    vi.useRealTimers()
    page.remove()
  })
  const text = PromiseUtils.createDeferred()
  const scope = effectScope()
  scope.run(() => usePriorityContent()(text.promise))
  let hasBegun = false
  void priorityContent.whenLoaded().then(() => (hasBegun = true))
  text.resolve()
  await vi.advanceTimersByTimeAsync(200)
  expect(hasBegun).toBe(false)
  await end(page.querySelector('img') as HTMLImageElement, () => scope.stop())
  await vi.advanceTimersByTimeAsync(0)
  expect(hasBegun).toBe(true)
})
