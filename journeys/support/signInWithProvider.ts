import type { Page } from 'playwright-core'

/**
 * Signs in like a user who clicks "Google" or "Facebook", and opens the application at `url`. The sample server creates
 * an account for each new provider, so a test can invent one to get a user of its own.
 */
export async function signInWithProvider(page: Page, url: string, provider: string): Promise<void> {
  const returnURI = encodeURIComponent(url)
  await page.goto(`${url}server/rest/oauth?provider=${provider}&returnURI=${returnURI}`)
}
