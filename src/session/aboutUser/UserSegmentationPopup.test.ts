import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import UserSegmentationPopup from '@/session/aboutUser/UserSegmentationPopup.vue'

const saveOnboardData = vi.fn()
const closePopup = vi.fn(async () => undefined)

async function open(): Promise<void> {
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
      actions: { saveOnboardData, initUserSegmentationData: async () => undefined },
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

test('answers that could not be saved stay on the screen, to be sent again', async () => {
  saveOnboardData.mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  await open()
  const save = page.getByRole('button', { name: 'Save' })
  await save.click()
  await expect.poll(() => saveOnboardData.mock.calls.length).toBe(1)
  expect(closePopup).not.toHaveBeenCalled()
  await save.click()
  await expect.poll(() => closePopup.mock.calls.length).toBe(1)
})

test('it goes when another tab has had the answers', async () => {
  await open()
  expect(closePopup).not.toHaveBeenCalled()
  localStorage.setItem('popupClosed', 'true')
  window.dispatchEvent(new StorageEvent('storage', { key: 'popupClosed', newValue: 'true' }))
  await expect.poll(() => closePopup.mock.calls.length).toBe(1)
})
