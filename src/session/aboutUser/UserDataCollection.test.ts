import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { ref } from 'vue'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { createStoreForTest } from '@/core/createStoreForTest'
import { createResponseForTest } from '@/data/createResponseForTest'
import { mountForTest } from '@/layouts/mountForTest'
import UserDataCollection from '@/session/aboutUser/UserDataCollection.vue'
import { UserSegmentationDataStore } from '@/session/aboutUser/UserSegmentationDataStore'
import { UserSegmentationDataService } from '@/session/UserSegmentationDataService'
import { UserStore } from '@/session/UserStore'

test('entering a name keeps a new photo that the user has not saved yet', async () => {
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        isOnline: () => true,
        getSegmentationRoles: () => ({}),
        getSegmentationAgeRanges: () => ({}),
      },
    },
    UserSegmentationDataStore: {
      getters: { getUserSegmentationData: () => ({ roles: [], ageRange: [], language: '' }) },
      actions: { initUserSegmentationData: async () => true },
    },
    UserStore,
    WikiStore: { getters: { getSupportedLanguages: () => [{ name: 'English', language: 'en' }] } },
  })
  store.commit('UserStore/setTempUserPhoto', 'new')
  const { element } = await mountForTest(UserDataCollection, { store })
  await userEvent.fill(element.querySelector('[name=yourName]')!, 'Ada Vole')
  expect(store.getters['UserStore/getTempUserData']).toEqual({ name: 'Ada Vole', photo: { fileHash: 'new' } })
})

test.each([
  ['appear', undefined, 'Teacher'],
  ['do not replace new ones', 'Student', 'Student'],
])(
  'saved answers that could not be loaded %s when failed requests are repeated',
  async (_title, newRole, expectedRole) => {
    const savedAnswers = { roles: ['Teacher'], ageRange: [25, 34], language: 'EN' }
    const request = vi
      .spyOn(UserSegmentationDataService, 'getUserSegmentationData')
      .mockClear()
      .mockRejectedValueOnce({ type: ErrorTypes.NETWORK_ERROR })
      .mockResolvedValue(createResponseForTest(savedAnswers))
    const retryRound = ref(1)
    const store = createStoreForTest({
      ContextStore: {
        getters: {
          isOnline: () => true,
          getRetryRound: () => retryRound.value,
          getSegmentationRoles: () => ({ student: 'Student', teacher: 'Teacher' }),
          getSegmentationAgeRanges: () => ({}),
        },
      },
      UserSegmentationDataStore,
      UserStore,
      WikiStore: {
        getters: {
          getSupportedLanguages: () => [{ name: 'English', language: 'en' }],
          translatorLanguages: () => [],
        },
      },
    })
    // The label also contains a description of the role.
    const getRadio = (role: string) => page.getByRole('radio', { name: new RegExp(`^${role}`) })
    await mountForTest(UserDataCollection, { store })
    await expect.poll(() => store.getters['UserSegmentationDataStore/getUserLanguage']).toBe('en')
    if (newRole) await getRadio(newRole).click()
    retryRound.value += 1
    await expect.element(getRadio(expectedRole)).toBeChecked()
    expect(request).toHaveBeenCalledTimes(newRole ? 1 : 2)
  },
)
