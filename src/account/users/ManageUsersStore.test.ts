import { beforeEach, expect, test, vi } from 'vitest'
import { createNewProfile } from '@/account/users/ManagedUserProfile'
import { ManageUsersStore } from '@/account/users/ManageUsersStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { registerStoreModule, type AppStore } from '@/core/store'
import type { HttpResponse } from '@/data/fetchResponse'
import { RestClient } from '@/data/RestClient'
import { UserService } from '@/session/UserService'

const restRequest = vi.spyOn(RestClient, 'restRequest')
/** The data of the responses, by action. */
const responses: Record<string, unknown> = {}
const deleteAttachment = vi.fn()

let store: AppStore<'ManageUsersStore'>
const listUserIds = () => store.getters['ManageUsersStore/getUsersList'].map(({ userId }) => userId)

beforeEach(async () => {
  await UserService.init({ parameters: { clientReaderUrl: '/reader' } } as never)
  Object.assign(responses, {
    searchWithFilters: { totalUsers: 2, users: [{ userId: 'ann', name: 'Ann' }, { userId: 'bo' }] },
    profile: { userProfileInfo: { userId: 'ann', name: 'Anna', photo: { fileHash: 'new' } } },
    persistuserprofile: { status: 'OK' },
  })
  restRequest.mockReset()
  restRequest.mockImplementation(
    async (_method, _controller, action) => ({ data: responses[String(action)] }) as HttpResponse<never>,
  )
  const newStore = createStoreForTest({ UserStore: { actions: { deleteAttachment } } })
  registerStoreModule(newStore, 'ManageUsersStore', ManageUsersStore)
  store = newStore
  await store.dispatch('ManageUsersStore/searchUsers', { limit: 100 })
})

test('the users of the next page are added to the list, without duplicates', async () => {
  responses.searchWithFilters = { totalUsers: 3, users: [{ userId: 'cy' }, { userId: 'ann', name: 'Anna' }] }
  await store.dispatch('ManageUsersStore/searchUsers', { page: 1 })
  expect(listUserIds()).toEqual(['bo', 'cy', 'ann'])
  expect(store.getters['ManageUsersStore/getUserProfile']('ann')).toMatchObject({
    id: 'ann',
    name: 'Anna',
    photo: {},
    activeSessionsAmount: 0,
  })
  expect(store.getters['ManageUsersStore/getUserProfile']()).toEqual(createNewProfile())
  responses.searchWithFilters = { message: 'Only administrators can do this.' }
  await store.dispatch('ManageUsersStore/searchUsers', {})
  expect(listUserIds()).toHaveLength(3)
})

test('the statistics contain all four platforms in a fixed order, even those without users', () => {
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
  ['an existing user', 'WithoutChanges', false, false],
  ['an existing user with a password reset', 'GenerateAutomatically', false, true],
  ['a new user', 'GenerateAutomatically', true, false],
])(
  'when an administrator saves %s, the server is told how to set the password: "%s"',
  async (_title, mode, newUser, isResetPassword) => {
    const profile = newUser ? createNewProfile() : { ...createNewProfile(), id: 'ann' }
    const listSentActions = () =>
      restRequest.mock.calls.map(([, , action]) => action).filter((action) => action !== 'profile')
    const save = () => store.dispatch('ManageUsersStore/persistUserProfile', { profile, isResetPassword })
    restRequest.mockClear()
    await expect(save()).resolves.toBeUndefined()
    expect(restRequest.mock.calls.at(-2)?.[3]).toMatchObject({
      profile: newUser ? profile : { id: 'ann' },
      profilePersistingInfo: { newUser, passwordPersistingModeEnum: mode },
    })
    expect(listSentActions()).toEqual(['persistuserprofile', 'searchWithFilters'])

    restRequest.mockClear()
    responses.persistuserprofile = { status: 'ERROR', text: 'No.' }
    await expect(save()).rejects.toThrow('No.')
    responses.persistuserprofile = { emailAlredyIsUsed: true }
    if (newUser) await expect(save()).resolves.toEqual({ emailAlredyIsUsed: true })
    expect(listSentActions()).not.toContain('searchWithFilters')
  },
)

test('changing the rights of a user keeps the name and photo that the user has changed in the meantime', async () => {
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
