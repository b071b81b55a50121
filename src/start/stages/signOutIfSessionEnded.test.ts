import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { createResponseForTest } from '@/data/createResponseForTest'
import { signOutIfSessionEnded } from '@/start/stages/signOutIfSessionEnded'

test.each([
  ['a guest', false],
  ['a registered user', true],
])('if the server has ended the session, %s is signed out', async (_user, isLoggedIn) => {
  const logout = vi.fn()
  const validateUserSession = async () => createResponseForTest({ valid: false })
  const getters = { getUserId: () => 'u1', isLoggedIn: () => isLoggedIn }
  const store = createStoreForTest({ UserStore: { getters, actions: { logout, validateUserSession } } })
  await signOutIfSessionEnded(store)
  expect(logout.mock.lastCall?.[1]).toEqual({ haveUser: isLoggedIn })
})

test('a user who signs in while the old session is checked stays signed in', async () => {
  const logout = vi.fn()
  const runId = ref('old')
  const validateUserSession = async () => {
    runId.value = 'new'
    return createResponseForTest({ valid: false })
  }
  const getters = { getUserId: () => 'u1', isLoggedIn: () => true, getRunId: () => runId.value }
  await signOutIfSessionEnded(
    createStoreForTest({ UserStore: { getters, actions: { logout, validateUserSession } } }),
  )
  expect(logout).not.toHaveBeenCalled()
})

test('a guest without a session on the server is not signed out', async () => {
  const logout = vi.fn()
  const validateUserSession = async () => createResponseForTest({ valid: false })
  const getters = { isLocalFakeSession: () => true }
  await signOutIfSessionEnded(
    createStoreForTest({ UserStore: { getters, actions: { logout, validateUserSession } } }),
  )
  expect(logout).not.toHaveBeenCalled()
})

test.each(['<html>Welcome to the hotel</html>', null, {}])(
  'the unexpected response %j does not end the session',
  async (data) => {
    const logout = vi.fn()
    const openErrorToaster = vi.fn()
    const validateUserSession = async () => createResponseForTest(data)
    const getters = { getUserId: () => 'u1', isLoggedIn: () => true }
    const store = createStoreForTest({
      UserStore: { getters, actions: { logout, validateUserSession } },
      ManagePopupStore: { actions: { openErrorToaster } },
    })
    await signOutIfSessionEnded(store)
    expect(logout).not.toHaveBeenCalled()
    expect(openErrorToaster.mock.lastCall?.[1]).toEqual({ text: 'Server unavailable' })
  },
)
