import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { createResponseForTest } from '@/data/createResponseForTest'
import { checkSession } from '@/start/stages/checkSession'

test.each([
  { who: 'a guest keeps his page', isLoggedIn: false },
  { who: 'a reader is led away', isLoggedIn: true },
])('when the server has forgotten the session $who', async ({ isLoggedIn }) => {
  const logout = vi.fn()
  const validateUserSession = async () => createResponseForTest({ valid: false })
  const getters = { getUserId: () => 'u1', isLoggedIn: () => isLoggedIn }
  const store = createStoreForTest({ UserStore: { getters, actions: { logout, validateUserSession } } })
  await checkSession(store)
  expect(logout.mock.lastCall?.[1]).toEqual({ haveUser: isLoggedIn })
})

test('whoever signs in while an old session is checked stays', async () => {
  const logout = vi.fn()
  const runId = ref('old')
  const validateUserSession = async () => {
    runId.value = 'new'
    return createResponseForTest({ valid: false })
  }
  const getters = { getUserId: () => 'u1', isLoggedIn: () => true, getRunId: () => runId.value }
  await checkSession(createStoreForTest({ UserStore: { getters, actions: { logout, validateUserSession } } }))
  expect(logout).not.toHaveBeenCalled()
})

test('a guest whom no server has heard of yet is not signed out', async () => {
  const logout = vi.fn()
  const validateUserSession = async () => createResponseForTest({ valid: false })
  const getters = { isLocalFakeSession: () => true }
  await checkSession(createStoreForTest({ UserStore: { getters, actions: { logout, validateUserSession } } }))
  expect(logout).not.toHaveBeenCalled()
})

test.each(['<html>Welcome to the hotel</html>', null, {}])('the answer %j ends no session', async (data) => {
  const logout = vi.fn()
  const openErrorToaster = vi.fn()
  const validateUserSession = async () => createResponseForTest(data)
  const getters = { getUserId: () => 'u1', isLoggedIn: () => true }
  const store = createStoreForTest({
    UserStore: { getters, actions: { logout, validateUserSession } },
    ManagePopupStore: { actions: { openErrorToaster } },
  })
  await checkSession(store)
  expect(logout).not.toHaveBeenCalled()
  expect(openErrorToaster.mock.lastCall?.[1]).toEqual({ text: 'Server unavailable' })
})
