import { expect, onTestFinished, test, vi } from 'vitest'
import { priorityContent } from '@/core/priorityContent'

test.each<[string, () => unknown]>([
  ['after three seconds', () => vi.advanceTimersByTimeAsync(3000)],
  ['after a call of skipOptional', () => priorityContent.skipOptional()],
])('%s, whenLoaded no longer waits for optional content that never loads', async (_title, endWaiting) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const text = vi.advanceTimersByTimeAsync(100).then(() => priorityContent.addOptional(new Promise(() => {})))
  priorityContent.add(text)
  const onLoaded = vi.fn()
  void priorityContent.whenLoaded().then(onLoaded)
  await vi.advanceTimersByTimeAsync(2000)
  expect(onLoaded).not.toHaveBeenCalled()
  await endWaiting()
  await vi.advanceTimersByTimeAsync(0)
  expect(onLoaded).toHaveBeenCalledOnce()
})
