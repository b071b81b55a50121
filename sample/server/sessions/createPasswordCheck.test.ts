import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPasswordCheck } from './createPasswordCheck'

const email = 'mole@garden.example'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/** Creates a password check for an account whose password is "right". */
function createPasswordTester() {
  const checkPassword = createPasswordCheck()
  const onCheck = vi.fn()
  return {
    onCheck,
    /** Returns whether the password was accepted, and how many ms the check took. */
    async tryPassword(
      password: string,
      ipAddress = '192.0.2.1',
      userEmail = email,
    ): Promise<[isAccepted: boolean, ms: number]> {
      const start = Date.now()
      const result = checkPassword(userEmail, ipAddress, async () => {
        onCheck(password)
        return password === 'right'
      })
      await vi.runAllTimersAsync()
      return [await result, Date.now() - start]
    },
  }
}

test('after five wrong passwords from the same client, further attempts are delayed until the right password is entered', async () => {
  const { tryPassword } = createPasswordTester()
  const delays: number[] = []
  for (let attempt = 0; attempt < 12; attempt += 1) delays.push((await tryPassword('wrong'))[1])
  expect(delays).toEqual([0, 0, 0, 0, 0, 500, 1000, 2000, 4000, 4000, 4000, 4000])
  expect(await tryPassword('right', '192.0.2.2')).toEqual([true, 0])
  expect(await tryPassword('wrong', undefined, 'rat@garden.example')).toEqual([false, 0])
  expect(await tryPassword('right', undefined, email.toUpperCase())).toEqual([true, 4000])
  expect(await tryPassword('wrong')).toEqual([false, 0])
})

test('of 200 passwords that arrive at the same time, only a few are checked, but always the last one', async () => {
  const { tryPassword, onCheck } = createPasswordTester()
  const wrongAttempts = Array.from({ length: 200 }, (_none, index) => tryPassword(`wrong ${index}`))
  const lastAttempt = tryPassword('right')
  const wrongResults = await Promise.all(wrongAttempts)
  expect(wrongResults.every(([isAccepted, ms]) => !isAccepted && ms <= 4000)).toBe(true)
  expect((await lastAttempt)[0]).toBe(true)
  // Only these attempts are checked: the first five, then one per second, and the last one.
  expect(onCheck.mock.calls.length).toBeLessThanOrEqual(10)
})
