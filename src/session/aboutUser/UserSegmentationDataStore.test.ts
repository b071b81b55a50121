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
        actions: { fetchUserSegmentationData: () => response.promise.then(() => true) },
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

const persist = vi.spyOn(UserSegmentationDataService, 'persistUserSegmentationData')

test.each([
  ['also saves a valid name', { name: 'Ada Vole', savedFields: [{ name: 'Ada Vole' }], hasFailed: false }],
  ['does not save an invalid name', { name: 'Ada 2', savedFields: [], hasFailed: false }],
  ['reports a failure', { name: 'Ada Vole', savedFields: [], hasFailed: true }],
])('saving the form with the answers %s', async (_title, { name, savedFields, hasFailed }) => {
  if (hasFailed) persist.mockRejectedValueOnce(new Error('refused'))
  else persist.mockResolvedValueOnce()
  const persistPersonalProfile = vi.fn(async (_store: object, _fields: object) => undefined)
  const openErrorToaster = vi.fn(async () => undefined)
  const store = createStoreForTest({
    UserSegmentationDataStore,
    UserStore: {
      getters: { getTempUserData: () => ({ name }), getUserId: () => 'ada' },
      actions: { fetchUserSegmentationData: async () => true, persistPersonalProfile },
    },
    WikiStore: { actions: { addTranslation: async () => undefined } },
    ManagePopupStore: { actions: { openErrorToaster } },
  })
  expect(await store.dispatch('UserSegmentationDataStore/saveOnboardData')).toBe(!hasFailed)
  expect(openErrorToaster).toHaveBeenCalledTimes(hasFailed ? 1 : 0)
  expect(persistPersonalProfile.mock.calls.map(([, fields]) => fields)).toEqual(savedFields)
})
