import type { Page } from 'playwright-core'
import { signInWithProvider } from './signInWithProvider'

/** Creates this account, or changes it, and signs in with it. */
export async function signInAs(
  page: Page,
  url: string,
  account: { id: string; name: string; adminRole?: boolean; editorRole?: boolean; suggestions?: string[] },
): Promise<void> {
  // Without these answers, a popup would ask the user for them.
  const about = { roles: ['teacher'], ageRange: [25, 34], language: 'en' }
  const data = { ...account, about, providers: [account.id] }
  await page.request.post(`${url}server/test/signIn`, { data })
  await signInWithProvider(page, url, account.id)
  await page.locator('.library-item').first().waitFor({ state: 'attached' })
}
