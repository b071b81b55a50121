import type { BrowserContextOptions, Page } from 'playwright-core'
import { signInWithProvider } from './signInWithProvider'
import type { Application } from './useApplication'

/** Opens a book on two devices of the same user, who is new unless you pass the provider of an account. */
export async function openOnTwoDevices(
  application: Application,
  bookId: string,
  profiles: [BrowserContextOptions, BrowserContextOptions],
  provider = `pair${crypto.randomUUID().slice(0, 8)}`,
): Promise<[Page, Page]> {
  const openDevice = async (profile: BrowserContextOptions): Promise<Page> => {
    const page = await application.newPage(profile)
    // Prevents the popup that asks a new user for their role, age and language.
    await page.addInitScript(() => localStorage.setItem('popupClosed', 'true'))
    await signInWithProvider(page, application.url, provider)
    await page.locator('.library-item').first().waitFor()
    await page.goto(`${application.url}#/${bookId}/`)
    await page.locator('.annotation-sidebar').first().waitFor({ state: 'attached' })
    return page
  }
  return Promise.all([openDevice(profiles[0]), openDevice(profiles[1])])
}
