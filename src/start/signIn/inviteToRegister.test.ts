import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { inviteToRegister } from '@/start/signIn/inviteToRegister'

const DAY = 86_400_000

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers()
})
afterEach(() => vi.useRealTimers())

async function countInvitations(brand: 'qor' | 'vorla', isGuest: boolean): Promise<number> {
  const openPopup = vi.fn(async () => undefined)
  const store = createStoreForTest({
    ContextStore: { getters: { brand: () => brand } },
    UserStore: { getters: { isGuestUser: () => isGuest } },
    ManagePopupStore: { actions: { openPopup } },
  })
  inviteToRegister(store)
  await vi.advanceTimersByTimeAsync(40_000)
  return openPopup.mock.calls.length
}

test('guests of the Vorla edition are asked to register once in 30 days', async () => {
  expect(await countInvitations('vorla', true)).toBe(1)
  expect(await countInvitations('vorla', true)).toBe(0)
  vi.setSystemTime(Date.now() + 30 * DAY)
  expect(await countInvitations('vorla', true)).toBe(1)
})

test.each([
  ['registered users of the Vorla edition', 'vorla', false],
  ['guests of the Qor edition', 'qor', true],
] as const)('%s are not asked to register', async (_title, brand, isGuest) => {
  expect(await countInvitations(brand, isGuest)).toBe(0)
})
