import type { Page } from 'playwright-core'

/** Somebody who signs in for the first time, and tells nothing of himself yet. */
export async function signInNewUser(page: Page, address: string): Promise<void> {
  const provider = `new${crypto.randomUUID().slice(0, 8)}`
  const returnURI = encodeURIComponent(address)
  await page.goto(`${address}server/rest/oauth?provider=${provider}&returnURI=${returnURI}`)
  await page.getByText('Remind me later').click()
  await page.locator('.library-item').first().waitFor({ state: 'attached' })
}
