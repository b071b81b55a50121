import type { Page } from 'playwright-core'

/** Somebody with an account of his own, who may be an administrator. */
export async function signInAs(
  page: Page,
  address: string,
  account: { id: string; name: string; adminRole?: boolean; editorRole?: boolean; suggestions?: string[] },
): Promise<void> {
  const provider = account.id
  // Whoever has told of himself is not asked at the door.
  const about = { roles: ['teacher'], ageRange: [25, 34], language: 'en' }
  const data = { ...account, about, providers: [provider] }
  await page.request.post(`${address}server/test/signIn`, { data })
  const returnURI = encodeURIComponent(address)
  await page.goto(`${address}server/rest/oauth?provider=${provider}&returnURI=${returnURI}`)
  await page.locator('.library-item').first().waitFor({ state: 'attached' })
}
