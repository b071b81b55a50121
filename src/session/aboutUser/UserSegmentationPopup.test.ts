import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import UserSegmentationPopup from '@/session/aboutUser/UserSegmentationPopup.vue'

const saveOnboardData = vi.fn()
const closePopup = vi.fn(async () => undefined)

async function openPopup(): Promise<void> {
  closePopup.mockClear()
  saveOnboardData.mockClear()
  localStorage.removeItem('popupClosed')
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        isOnline: () => true,
        getSegmentationRoles: () => ({}),
        getSegmentationAgeRanges: () => ({}),
      },
    },
    LoginStore: { getters: { getSeoRedirectRoute: () => null } },
    ManagePopupStore: { actions: { closePopup } },
    UserSegmentationDataStore: {
      getters: { getUserSegmentationData: () => ({ roles: [], ageRange: [], language: '' }) },
      actions: { saveOnboardData, initUserSegmentationData: async () => true },
    },
    UserStore: {
      getters: { getUser: () => ({}), getTempUserData: () => ({}), isUserSegmentationFormValid: () => true },
      mutations: { setTempUserData: () => undefined },
      actions: { setUserSegmentationFormValid: async () => undefined },
    },
    WikiStore: { getters: { getSupportedLanguages: () => [{ name: 'English', language: 'en' }] } },
  })
  await mountForTest(UserSegmentationPopup, { store, props: { popupContext: {} } })
}

test('if saving fails, the popup stays open, so that the user can try again', async () => {
  saveOnboardData.mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  await openPopup()
  const save = page.getByRole('button', { name: 'Save' })
  await save.click()
  await expect.poll(() => saveOnboardData.mock.calls.length).toBe(1)
  expect(closePopup).not.toHaveBeenCalled()
  await save.click()
  await expect.poll(() => closePopup.mock.calls.length).toBe(1)
})

test('the popup closes when the user has closed it in another tab', async () => {
  await openPopup()
  expect(closePopup).not.toHaveBeenCalled()
  localStorage.setItem('popupClosed', 'true')
  window.dispatchEvent(new StorageEvent('storage', { key: 'popupClosed', newValue: 'true' }))
  await expect.poll(() => closePopup.mock.calls.length).toBe(1)
})
