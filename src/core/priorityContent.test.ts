import { expect, onTestFinished, test, vi } from 'vitest'
import { priorityContent } from '@/core/priorityContent'

test.each<[string, () => unknown]>([
  ['after three seconds', () => vi.advanceTimersByTimeAsync(3000)],
  ['when somebody asks for what waits', () => priorityContent.skipOptional()],
])('a sound that hangs, asked for with the text, holds up nothing more %s', async (_, end) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const text = vi.advanceTimersByTimeAsync(100).then(() => priorityContent.addOptional(new Promise(() => {})))
  priorityContent.add(text)
  const onCome = vi.fn()
  void priorityContent.whenLoaded().then(onCome)
  await vi.advanceTimersByTimeAsync(2000)
  expect(onCome).not.toHaveBeenCalled()
  await end()
  await vi.advanceTimersByTimeAsync(0)
  expect(onCome).toHaveBeenCalledOnce()
})
