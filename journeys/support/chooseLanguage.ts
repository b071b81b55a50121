import type { Page } from 'playwright-core'

/** Through the menu, as a person does it; the popup stays open. */
export async function chooseLanguage(page: Page, name: string): Promise<void> {
  const popup = page.locator('.popup-language')
  if (!(await popup.isVisible())) {
    await page.locator('.avatar-control-wrapper button').click()
    await page.locator('.app-menu-wrapper .language-button').click()
  }
  await popup.getByRole('button', { name }).click()
}
