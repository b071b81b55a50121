import type { Page } from 'playwright-core'

/** Changes the language of the application in the menu. The popup with the languages stays open. */
export async function chooseLanguage(page: Page, name: string): Promise<void> {
  const popup = page.locator('.popup-language')
  if (!(await popup.isVisible())) {
    await page.locator('.avatar-control-wrapper button').click()
    await page.locator('.app-menu-wrapper .language-button').click()
  }
  await popup.getByRole('button', { name }).click()
}
