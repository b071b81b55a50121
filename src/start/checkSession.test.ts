import { expect, test, vi } from 'vitest'
import { createTestStore } from '@/core/createTestStore'
import { createTestResponse } from '@/data/createTestResponse'
import { checkSession } from '@/start/checkSession'

test.each([
  { who: 'a guest keeps his page', isLoggedIn: false },
  { who: 'a reader is led away', isLoggedIn: true },
])('when the server has forgotten the session $who', async ({ isLoggedIn }) => {
  const logout = vi.fn()
  const validateUserSession = async () => createTestResponse()
  const getters = { getUserId: () => 'u1', isLoggedIn: () => isLoggedIn }
  const store = createTestStore({ UserStore: { getters, actions: { logout, validateUserSession } } })
  await checkSession(store)
  expect(logout.mock.lastCall?.[1]).toEqual({ haveUser: isLoggedIn })
})
