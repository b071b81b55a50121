import { afterEach, expect, test, vi } from 'vitest'
import { runWithLock } from '@/platform/runWithLock'

afterEach(() => vi.restoreAllMocks())

test.each([
  ['with locks', navigator.locks],
  ['without, as on plain http pages', undefined],
])('a task begins after its caller has gone on, %s', async (_, locks) => {
  vi.spyOn(navigator, 'locks', 'get').mockReturnValue(locks as LockManager)
  const steps: string[] = []
  const end = runWithLock('test', async () => void steps.push('task'))
  steps.push('caller')
  await end
  expect(steps).toEqual(['caller', 'task'])
})
