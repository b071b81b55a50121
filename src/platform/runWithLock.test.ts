import { afterEach, expect, test, vi } from 'vitest'
import { runWithLock } from '@/platform/runWithLock'

afterEach(() => vi.restoreAllMocks())

test.each([
  ['a browser with locks', navigator.locks],
  ['a browser without locks', undefined],
])('in %s, runWithLock starts the task only after the calling code has continued', async (_title, locks) => {
  vi.spyOn(navigator, 'locks', 'get').mockReturnValue(locks as LockManager)
  const steps: string[] = []
  const result = runWithLock('test', async () => void steps.push('task'))
  steps.push('caller')
  await result
  expect(steps).toEqual(['caller', 'task'])
})
