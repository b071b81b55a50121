import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPasswordCheck } from './createPasswordCheck'

const email = 'mole@garden.example'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

function open() {
  const guess = createPasswordCheck()
  const looked = vi.fn()
  return {
    looked,
    /** Gives the answer and the ms until it came. */
    async guess(password: string, caller = 'here', address = email): Promise<[isRight: boolean, ms: number]> {
      const start = Date.now()
      const answer = guess(address, caller, async () => {
        looked(password)
        return password === 'right'
      })
      await vi.runAllTimersAsync()
      return [await answer, Date.now() - start]
    },
  }
}

test('after five wrong passwords the answers take longer, and the right one still opens', async () => {
  const { guess } = open()
  const waits: number[] = []
  for (let number = 0; number < 12; number += 1) waits.push((await guess('wrong'))[1])
  expect(waits).toEqual([0, 0, 0, 0, 0, 500, 1000, 2000, 4000, 4000, 4000, 4000])
  expect(await guess('right', 'elsewhere')).toEqual([true, 0])
  expect(await guess('wrong', 'here', 'rat@garden.example')).toEqual([false, 0])
  expect(await guess('right', 'here', email.toUpperCase())).toEqual([true, 4000])
  expect(await guess('wrong')).toEqual([false, 0])
})

test('two hundred at once are no faster than one after the other, and keep out nobody who comes after them', async () => {
  const { guess, looked } = open()
  const crowd = Array.from({ length: 200 }, (_none, number) => guess(`wrong ${number}`))
  const owner = guess('right')
  expect((await Promise.all(crowd)).every(([isRight, ms]) => !isRight && ms <= 4000)).toBe(true)
  expect((await owner)[0]).toBe(true)
  // Five at once, one each second, and the owner.
  expect(looked.mock.calls.length).toBeLessThanOrEqual(10)
})
