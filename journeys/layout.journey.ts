import { expect, test } from 'vitest'
import { phone } from './support/phone'
import { selectWithFinger } from './support/selectWords'
import { useApplication } from './support/useApplication'

const application = useApplication()

test('the page says for four seconds that the network is gone, and that it is back', async () => {
  const page = await application.open()
  await page.getByRole('heading', { name: 'Library' }).waitFor()
  const bar = page.locator('.offline-bar')

  await page.context().setOffline(true)
  await bar.waitFor()
  expect(await bar.innerText()).toBe('You are offline! Some features might not be available.')
  await bar.waitFor({ state: 'detached' })

  await page.context().setOffline(false)
  await bar.waitFor()
  expect(await bar.innerText()).toBe('Internet connection was restored.')
})

test('a page that fails at every start is reloaded three times and then left to the reader', async () => {
  application.expectErrors('broken')
  const page = await application.newPage()
  let loads = 0
  page.on('load', () => (loads += 1))
  await page.route(/LibraryPage.*\.js/, async (route) => {
    const response = await route.fetch()
    const script = await response.text()
    const body = script.replace(/(__name:`LibraryPage`.*?setup\(.*?\)\{)/s, '$1throw new Error("broken");')
    await route.fulfill({ response, body })
  })
  await page.goto(application.url)
  await page.getByRole('button', { name: 'Continue' }).waitFor()
  expect(loads).toBe(4)
})

test('on a phone the menu hangs under its button, and Back closes the popup that covers the page', async () => {
  const page = await application.open('#/the-tall-chair/', phone)
  await page.getByRole('button', { name: 'Library' }).first().click()
  await page.getByRole('heading', { name: 'Library' }).waitFor()
  const menu = page.locator('.app-menu-wrapper')
  const popup = page.locator('.popup-language')

  await page.setViewportSize({ width: 844, height: 390 })
  await page.getByRole('button', { name: 'Menu' }).click()
  await expect.poll(() => menu.evaluate((panel) => panel.getBoundingClientRect().right)).toBe(844)

  await page.setViewportSize({ width: 390, height: 844 })
  await menu.locator('.language-button').click()
  await popup.waitFor()
  await page.goBack()
  await popup.waitFor({ state: 'detached' })
  // The browser has gone back by then, and comes forward again.
  await expect.poll(() => page.url()).toContain('library')

  await page.goto(`${application.url}#/the-tall-chair/`)
  await page.locator('.selection-borders').waitFor({ state: 'attached' })
  await selectWithFinger(page, '#para_5', 'know')
  for (const opened of [page.locator('.popup-dictionary'), page.locator('.context-menu-content')]) {
    await opened.waitFor()
    await page.goBack()
    await opened.waitFor({ state: 'detached' })
  }
  await expect.poll(() => page.url()).toContain('the-tall-chair')

  const paragraph = page.locator('#para_2')
  const width = (await paragraph.boundingBox())!.width
  await page.getByRole('button', { name: 'Menu' }).click()
  await menu.waitFor()
  // The lines behind it break where they did.
  expect((await paragraph.boundingBox())!.width).toBe(width)
})

test('a guest who goes back from the page of his account is no longer asked to sign up', async () => {
  const page = await application.open('#/savedForOffline/')
  await page.getByText('Account settings').click()
  const popup = page.locator('.popup-connect')
  await popup.waitFor()
  await page.goBack()
  await popup.waitFor({ state: 'detached' })
})

test('whoever types another address over a letter to the library is asked, and may go on writing', async () => {
  const page = await application.open('#/library/')
  await page.getByText('Contact us').last().click()
  const letter = page.locator('.contact-us-popup textarea')
  await letter.fill('My book has lost a page')
  const leave = () => page.evaluate(() => void (location.hash = '/faq/'))
  await leave()
  await page.locator('.confirm-popup').getByRole('button', { name: 'Cancel' }).click()
  expect(await letter.inputValue()).toBe('My book has lost a page')
  expect(page.url()).toContain('library')
  await leave()
  await page.locator('.confirm-popup').getByRole('button', { name: 'Ok' }).click()
  await letter.waitFor({ state: 'detached' })
  expect(page.url()).toContain('faq')
})

test('where no browser tells of Back, the menu closes by it on the first page, and one more leaves', async () => {
  const page = await application.newPage(phone)
  await page.addInitScript(() => Reflect.deleteProperty(window, 'CloseWatcher'))
  await page.goto(application.url)
  await page.locator('.library-item').first().waitFor()
  const goBack = () => page.evaluate(() => history.back())
  const menu = page.locator('.app-menu-wrapper')
  await page.getByRole('button', { name: 'Menu' }).click()
  await menu.waitFor()
  await goBack()
  await menu.waitFor({ state: 'detached' })
  expect(page.url()).toContain(application.url)
  await goBack()
  await expect.poll(() => page.url()).toBe('about:blank')
})

test('on a phone with a notch nothing that is read or pressed lies under it', async () => {
  const page = await application.newPage(phone)
  const screen = await page.context().newCDPSession(page)
  const turn = async (width: number, height: number, insets: Record<string, number>) => {
    await page.setViewportSize({ width, height })
    await screen.send('Emulation.setSafeAreaInsetsOverride', { insets })
  }
  const findSides = (selector: string) =>
    page.locator(selector).evaluateAll((elements) => {
      const boxes = elements
        .map((element) => element.getBoundingClientRect())
        .filter(({ width }) => width > 0)
      return [Math.min(...boxes.map(({ left }) => left)), Math.max(...boxes.map(({ right }) => right))]
    })

  await turn(390, 844, { top: 59, bottom: 34 })
  await page.goto(`${application.url}#/the-tall-chair/?paraId=para_20`)
  const paragraph = page.locator('#para_20')
  await expect.poll(async () => (await paragraph.boundingBox())?.y).toBeGreaterThan(59 + 64 - 1)
  expect((await paragraph.boundingBox())!.y).toBeLessThan(59 + 64 + 60)

  await turn(844, 390, { left: 59, right: 59, bottom: 21 })
  for (const pressed of ['.application-toolbar .v-btn', '.publication-bottom-controls button', '#para_20']) {
    await expect.poll(async () => (await findSides(pressed))[0]).toBeGreaterThanOrEqual(59)
    expect((await findSides(pressed))[1], pressed).toBeLessThanOrEqual(844 - 59)
  }
})
