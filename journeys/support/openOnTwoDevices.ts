import type { BrowserContextOptions, Page } from 'playwright-core'
import type { Application } from './useApplication'

/** Two devices of one person, each with the book open. */
export async function openOnTwoDevices(
  application: Application,
  book: string,
  profiles: [BrowserContextOptions, BrowserContextOptions],
  provider = `pair${crypto.randomUUID().slice(0, 8)}`,
): Promise<[Page, Page]> {
  const devices = profiles.map(async (profile) => {
    const page = await application.newPage(profile)
    // A new user would be asked about himself.
    await page.addInitScript(() => localStorage.setItem('popupClosed', 'true'))
    const returnURI = encodeURIComponent(application.url)
    await page.goto(`${application.url}server/rest/oauth?provider=${provider}&returnURI=${returnURI}`)
    await page.locator('.library-item').first().waitFor()
    await page.goto(`${application.url}#/${book}/`)
    await page.locator('.annotation-sidebar').first().waitFor({ state: 'attached' })
    return page
  })
  return (await Promise.all(devices)) as [Page, Page]
}
