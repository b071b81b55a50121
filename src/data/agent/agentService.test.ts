import { beforeAll, expect, test, vi } from 'vitest'
import { createContextForTest } from '@/core/configuration/createContextForTest'
import { ApprovalStatuses } from '@/core/constants/account/ApprovalStatuses'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { agentService } from '@/data/agent/agentService'
import { agentStorage } from '@/data/agent/agentStorage'
import { RequestService } from '@/data/RequestService'
import { createSavedSet } from '@/data/savedSet'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'

const openSystemExceptionToaster = vi.fn(async () => undefined)

beforeAll(async () => {
  await FeatureDetectorService.init()
  vi.spyOn(agentStorage, 'startSync').mockResolvedValue(undefined)
  createStoreForTest({ ManagePopupStore: { actions: { openSystemExceptionToaster } } })
  agentService.init(createContextForTest())
})

const signIn = (name: string, active?: string) =>
  agentService.setCredentials({
    active,
    sync: { user: `${name}${Date.now()}`, pass: 'p', prefix: 'x' },
  })

test('a list that the user changes during a sign-out does not reach the documents of the next user', async () => {
  const notes = createSavedSet<object[]>({
    load: async () => [],
    merge: (_stored, unsaved) => unsaved,
    async save(bookId, annotations) {
      await RequestService.request('post', 'Materials', 'update', { bookId, materials: { annotations } })
    },
  })

  await signIn('ann')
  await notes.save('b1', [{ id: '1' }])
  let saved: Promise<void> | undefined
  vi.spyOn(agentStorage, 'logout').mockImplementationOnce(async () => {
    saved = notes.save('b1', [{ id: '1' }, { id: '2' }])
    await Promise.race([saved.catch(() => undefined), PromiseUtils.wait(500)])
  })
  await agentService.logout(false)
  await signIn('guest', ApprovalStatuses.UNKNOWN)
  await expect(saved).rejects.toThrow('signed out')
  const { data } = await RequestService.request('get', 'ContentProvider', 'init', { publicationId: 'b1' })
  expect(data).toMatchObject({ materials: { annotations: [] } })
  expect(openSystemExceptionToaster).not.toHaveBeenCalled()
})

test('a single change during a sign-out is refused, but one after it is saved for the next user', async () => {
  const addFavourite = (id: string) =>
    RequestService.request('post', 'FavouritePublications', 'addPublicationToFavourites', { id })
  await signIn('ann')
  let isSigningOut = true
  vi.spyOn(agentStorage, 'logout').mockImplementationOnce(async () => {
    await vi.waitUntil(() => !isSigningOut)
  })
  const signOut = agentService.logout(false)
  await vi.waitUntil(() => agentService.isWaitingForNextUser())
  expect(await addFavourite('of-ann')).toMatchObject({ ok: false })
  isSigningOut = false
  await signOut
  const added = addFavourite('of-guest')
  const favourites = RequestService.request('get', 'FavouritePublications', 'getFavouritePublications')
  await signIn('guest', ApprovalStatuses.UNKNOWN)
  expect(await added).toMatchObject({ ok: true })
  expect((await favourites).ok).toBe(true)
})
