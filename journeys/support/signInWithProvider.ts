import type { Page } from 'playwright-core'

/**
 * Signs in like a user who clicks "Google" or "Facebook", and opens the application at `url`. The sample server creates
 * an account for each new provider, so a test can invent one to get a user of its own.
 */
export async function signInWithProvider(page: Page, url: string, provider: string): Promise<void> {
  // The application only accepts a sign-in that it has started in this browser. It recognises it by this code, which any
  // page of the same website can store.
  await page.goto(`${url}server/artifacts.json`)
  await page.evaluate(() => localStorage.setItem('signInCode', '"journey"'))
  const returnURI = encodeURIComponent(`${url}#/?signInCode=journey`)
  await page.goto(`${url}server/rest/oauth?provider=${provider}&returnURI=${returnURI}`)
}
