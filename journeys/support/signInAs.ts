import type { Page } from 'playwright-core'

/** Somebody with an account of his own, who may be an administrator. */
export async function signInAs(
  page: Page,
  address: string,
  account: { id: string; name: string; adminRole?: boolean; editorRole?: boolean },
): Promise<void> {
  const provider = account.id
  await page.request.post(`${address}server/test/signIn`, { data: { ...account, providers: [provider] } })
  const returnURI = encodeURIComponent(address)
  await page.goto(`${address}server/rest/oauth?provider=${provider}&returnURI=${returnURI}`)
  await page.locator('.library-item').first().waitFor({ state: 'attached' })
}
