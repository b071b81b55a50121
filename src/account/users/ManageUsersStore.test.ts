import { beforeEach, expect, test, vi } from 'vitest'
import { createNewProfile } from '@/account/users/ManagedUserProfile'
import { ManageUsersStore } from '@/account/users/ManageUsersStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { registerStoreModule, type AppStore } from '@/core/store'
import type { HttpResponse } from '@/data/fetchResponse'
import { RestClient } from '@/data/RestClient'
import { UserService } from '@/session/UserService'

const restRequest = vi.spyOn(RestClient, 'restRequest')
const answers: Record<string, unknown> = {}
const deleteAttachment = vi.fn()

let store: AppStore<'ManageUsersStore'>
const getListed = () => store.getters['ManageUsersStore/getUsersList'].map(({ userId }) => userId)

beforeEach(async () => {
  await UserService.init({ parameters: { clientReaderUrl: '/reader' } } as never)
  Object.assign(answers, {
    searchWithFilters: { totalUsers: 2, users: [{ userId: 'ann', name: 'Ann' }, { userId: 'bo' }] },
    profile: { userProfileInfo: { userId: 'ann', name: 'Anna', photo: { fileHash: 'new' } } },
    persistuserprofile: { status: 'OK' },
  })
  restRequest.mockReset()
  restRequest.mockImplementation(
    async (_method, _controller, action) => ({ data: answers[String(action)] }) as HttpResponse<never>,
  )
  const created = createStoreForTest({ UserStore: { actions: { deleteAttachment } } })
  registerStoreModule(created, 'ManageUsersStore', ManageUsersStore)
  store = created
  await store.dispatch('ManageUsersStore/searchUsers', { limit: 100 })
})

test('later pages are added, and whoever is listed already is replaced', async () => {
  answers.searchWithFilters = { totalUsers: 3, users: [{ userId: 'cy' }, { userId: 'ann', name: 'Anna' }] }
  await store.dispatch('ManageUsersStore/searchUsers', { page: 1 })
  expect(getListed()).toEqual(['bo', 'cy', 'ann'])
  expect(store.getters['ManageUsersStore/getUserProfile']('ann')).toMatchObject({
    id: 'ann',
    name: 'Anna',
    photo: {},
    activeSessionsAmount: 0,
  })
  expect(store.getters['ManageUsersStore/getUserProfile']()).toEqual(createNewProfile())
  answers.searchWithFilters = { message: 'Only administrators can do this.' }
  await store.dispatch('ManageUsersStore/searchUsers', {})
  expect(getListed()).toHaveLength(3)
})

test('the four platforms stand in their order, also those that nobody uses', () => {
  const platforms = [{ _id: 'google', value: 4, delta: 1 }]
  store.commit('ManageUsersStore/setUsersStatistics', [{ name: 'guests' }, { name: 'users', platforms }])
  expect(store.getters['ManageUsersStore/getUsersStatistics']?.[1]?.platforms).toEqual([
    { _id: 'email', value: 0, delta: 0 },
    { _id: 'google', value: 4, delta: 1 },
    { _id: 'facebook', value: 0, delta: 0 },
    { _id: 'apple', value: 0, delta: 0 },
  ])
})

test.each([
  {
    profile: { ...createNewProfile(), id: 'ann' },
    isResetPassword: false,
    mode: 'WithoutChanges',
    newUser: false,
  },
  {
    profile: { ...createNewProfile(), id: 'ann' },
    isResetPassword: true,
    mode: 'GenerateAutomatically',
    newUser: false,
  },
  { profile: createNewProfile(), isResetPassword: false, mode: 'GenerateAutomatically', newUser: true },
])('$profile.id, reset $isResetPassword: $mode', async ({ profile, isResetPassword, mode, newUser }) => {
  const sent = () =>
    restRequest.mock.calls.map(([, , action]) => action).filter((action) => action !== 'profile')
  const save = () => store.dispatch('ManageUsersStore/persistUserProfile', { profile, isResetPassword })
  restRequest.mockClear()
  await expect(save()).resolves.toBeUndefined()
  expect(restRequest.mock.calls.at(-2)?.[3]).toMatchObject({
    profile: newUser ? profile : { id: 'ann' },
    profilePersistingInfo: { newUser, passwordPersistingModeEnum: mode },
  })
  expect(sent()).toEqual(['persistuserprofile', 'searchWithFilters'])

  restRequest.mockClear()
  answers.persistuserprofile = { status: 'ERROR', text: 'No.' }
  await expect(save()).rejects.toThrow('No.')
  answers.persistuserprofile = { emailAlredyIsUsed: true }
  if (newUser) await expect(save()).resolves.toEqual({ emailAlredyIsUsed: true })
  expect(sent()).not.toContain('searchWithFilters')
})

test('a right that is given leaves the name and the picture that its user has chosen meanwhile', async () => {
  deleteAttachment.mockClear()
  const profile = { ...store.getters['ManageUsersStore/getUserProfile']('ann'), editorRole: true }
  await store.dispatch('ManageUsersStore/persistUserProfile', { profile })
  const [, , , sent] = restRequest.mock.calls.find(([, , action]) => action === 'persistuserprofile') ?? []
  expect(sent).toMatchObject({ profile: { name: 'Anna', photo: { fileHash: 'new' }, editorRole: true } })
  expect(deleteAttachment).not.toHaveBeenCalled()
  const photo = { fileHash: 'newest' }
  await store.dispatch('ManageUsersStore/persistUserProfile', { profile: { ...profile, photo } })
  expect(deleteAttachment.mock.lastCall?.[1]).toEqual({ fileHash: 'new' })
})
