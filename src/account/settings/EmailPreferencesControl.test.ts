import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { ref } from 'vue'
import EmailPreferencesControl from '@/account/settings/EmailPreferencesControl.vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { createResponseForTest } from '@/data/createResponseForTest'
import { RestClient } from '@/data/RestClient'
import { mountForTest } from '@/layouts/mountForTest'

test('if the URL of the email preferences could not be loaded, it is loaded when failed requests are repeated', async () => {
  const request = vi
    .spyOn(RestClient, 'restRequest')
    .mockRejectedValueOnce(new Error('502'))
    .mockResolvedValue(createResponseForTest({ url: 'https://mails.example/' }))
  const retryRound = ref(1)
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        isOnline: () => true,
        getRetryRound: () => retryRound.value,
        isIosBrowser: () => false,
        isOsx: () => false,
      },
    },
    UserStore: { getters: { isAuthenticated: () => true, getUserId: () => 'ann' } },
  })
  await mountForTest(EmailPreferencesControl, { store })
  await expect.poll(() => request).toHaveBeenCalledOnce()
  retryRound.value += 1
  await expect.element(page.getByRole('link')).toHaveAttribute('href', 'https://mails.example/')
})
