import type { Page } from 'playwright-core'
import { signInWithProvider } from './signInWithProvider'

/** Signs in a new user, and closes the popup that asks new users for their role, age and language. */
export async function signInNewUser(page: Page, url: string): Promise<void> {
  await signInWithProvider(page, url, `new${crypto.randomUUID().slice(0, 8)}`)
  await page.getByText('Remind me later').click()
  await page.locator('.library-item').first().waitFor({ state: 'attached' })
}
