import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import UserDataCollection from '@/session/aboutUser/UserDataCollection.vue'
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
      actions: { initUserSegmentationData: async () => undefined },
    },
    UserStore,
    WikiStore: { getters: { getSupportedLanguages: () => [{ name: 'English', language: 'en' }] } },
  })
  store.commit('UserStore/setTempUserPhoto', 'new')
  const { element } = await mountForTest(UserDataCollection, { store })
  await userEvent.fill(element.querySelector('[name=yourName]')!, 'Ada Vole')
  expect(store.getters['UserStore/getTempUserData']).toEqual({ name: 'Ada Vole', photo: { fileHash: 'new' } })
})
