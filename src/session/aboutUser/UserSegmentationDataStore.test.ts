import { expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { UserSegmentationDataStore } from '@/session/aboutUser/UserSegmentationDataStore'
import { UserSegmentationDataService } from '@/session/UserSegmentationDataService'

test.each([
  ['', 'fa'],
  ['it', 'it'],
])(
  'what is chosen before the answer of a slow server is there stays (language "%s")',
  async (chosen, shown) => {
    const answer = PromiseUtils.createDeferred()
    const store = createStoreForTest({
      UserSegmentationDataStore,
      UserStore: {
        getters: {
          getUserSegmentationData: () => ({ roles: ['Parent'], ageRange: [12, 18], language: 'FA' }),
        },
        actions: { fetchUserSegmentationData: () => answer.promise },
      },
    })
    const before = { ...store.getters['UserSegmentationDataStore/getUserSegmentationData'] }
    store.commit('UserSegmentationDataStore/setUserRoles', ['Teacher'])
    const loading = store.dispatch('UserSegmentationDataStore/initUserSegmentationData', before)
    store.commit('UserSegmentationDataStore/setUserLanguage', chosen)
    answer.resolve()
    await loading
    expect(store.getters['UserSegmentationDataStore/getUserSegmentationData']).toEqual({
      roles: ['Teacher'],
      ageRange: [12, 18],
      language: shown,
    })
  },
)

test.each([
  ['Ada 2', []],
  ['Ada Vole', [{ name: 'Ada Vole' }]],
])(
  'of the name "%s", typed beside it, only what the rules allow is saved with the form',
  async (name, saved) => {
    const send = vi.spyOn(UserSegmentationDataService, 'persistUserSegmentationData').mockResolvedValue()
    const persistPersonalProfile = vi.fn(async (_store: object, _fields: object) => undefined)
    const store = createStoreForTest({
      UserSegmentationDataStore,
      UserStore: {
        getters: { getTempUserData: () => ({ name }), getUserId: () => 'ada' },
        actions: { fetchUserSegmentationData: async () => undefined, persistPersonalProfile },
      },
      WikiStore: { actions: { addTranslation: async () => undefined } },
    })
    expect(await store.dispatch('UserSegmentationDataStore/saveOnboardData')).toBe(true)
    expect(send).toHaveBeenCalledOnce()
    expect(persistPersonalProfile.mock.calls.map(([, fields]) => fields)).toEqual(saved)
    send.mockRestore()
  },
)
