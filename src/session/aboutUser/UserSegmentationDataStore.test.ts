import { expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { UserSegmentationDataStore } from '@/session/aboutUser/UserSegmentationDataStore'
import { UserSegmentationDataService } from '@/session/UserSegmentationDataService'

test.each([
  ['', 'fa'],
  ['it', 'it'],
])(
  'loading the saved data does not replace what the user selects in the meantime (language "%s")',
  async (selectedLanguage, expectedLanguage) => {
    const response = PromiseUtils.createDeferred()
    const store = createStoreForTest({
      UserSegmentationDataStore,
      UserStore: {
        getters: {
          getUserSegmentationData: () => ({ roles: ['Parent'], ageRange: [12, 18], language: 'FA' }),
        },
        actions: { fetchUserSegmentationData: () => response.promise },
      },
    })
    const before = { ...store.getters['UserSegmentationDataStore/getUserSegmentationData'] }
    store.commit('UserSegmentationDataStore/setUserRoles', ['Teacher'])
    const loading = store.dispatch('UserSegmentationDataStore/initUserSegmentationData', before)
    store.commit('UserSegmentationDataStore/setUserLanguage', selectedLanguage)
    response.resolve()
    await loading
    expect(store.getters['UserSegmentationDataStore/getUserSegmentationData']).toEqual({
      roles: ['Teacher'],
      ageRange: [12, 18],
      language: expectedLanguage,
    })
  },
)

test.each([
  ['Ada 2', []],
  ['Ada Vole', [{ name: 'Ada Vole' }]],
])('saving the form also saves the name if it is valid: "%s"', async (name, savedFields) => {
  const persist = vi.spyOn(UserSegmentationDataService, 'persistUserSegmentationData').mockResolvedValue()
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
  expect(persist).toHaveBeenCalledOnce()
  expect(persistPersonalProfile.mock.calls.map(([, fields]) => fields)).toEqual(savedFields)
  persist.mockRestore()
})
