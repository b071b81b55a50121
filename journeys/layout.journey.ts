/*
 * Checks what surrounds the pages of the application: the offline message, the recovery from a
 * page that fails, what "Back" does with popups and menus, and the space around a notch. Each test
 * opens a page of the shared application and changes its surroundings, such as the network, a
 * script, the size of the window or the safe area. It then waits for the visible result. Popups
 * and messages count as closed when their elements have left the DOM, and positions are compared
 * in px.
 */
import { expect, test } from 'vitest'
import { phone } from './support/phone'
import { selectWithFinger } from './support/selectWords'
import { useApplication } from './support/useApplication'

const application = useApplication()

test('a message appears for a few seconds when the device goes offline, and when it is online again', async () => {
  const page = await application.open()
  await page.getByRole('heading', { name: 'Library' }).waitFor()
  const message = page.locator('.offline-bar')

  await page.context().setOffline(true)
  await message.waitFor()
  expect(await message.innerText()).toBe('You are offline! Some features might not be available.')
  // The message must disappear by itself. Waiting for that also ensures that the next `waitFor`
  // finds the second message and not the first.
  await message.waitFor({ state: 'detached' })

  await page.context().setOffline(false)
  await message.waitFor()
  expect(await message.innerText()).toBe('Internet connection was restored.')
})

test('a page that always fails is reloaded three times, and then shows the button "Continue"', async () => {
  application.expectErrors('broken')
  const page = await application.newPage()
  let loadCount = 0
  // Registered before the first `goto`, so that the first load is counted too.
  page.on('load', () => (loadCount += 1))
  // Changes the script on its way to the browser. The route stays in place, so the page fails
  // again after each reload.
  await page.route(/LibraryPage.*\.js/, async (route) => {
    const response = await route.fetch()
    const script = await response.text()
    // Inserts a `throw` as the first statement of `setup`: `setup(e){` becomes `setup(e){throw new
    // Error("broken");`. The flag `s` lets the pattern cross line breaks, and `$1` puts the
    // matched text back. If the pattern matched nothing, the script would stay intact and the page
    // would not fail.
    const body = script.replace(/(__name:`LibraryPage`.*?setup\(.*?\)\{)/s, '$1throw new Error("broken");')
    await route.fulfill({ response, body })
  })
  await page.goto(application.url)
  await page.getByRole('button', { name: 'Continue' }).waitFor()
  // The first load and three reloads
  expect(loadCount).toBe(4)
})

test('on a phone, "Back" closes a popup instead of leaving the page, and the menu does not move the text', async () => {
  const page = await application.open('#/the-tall-chair/', phone)
  await page.getByRole('button', { name: 'Library' }).first().click()
  await page.getByRole('heading', { name: 'Library' }).waitFor()
  const menu = page.locator('.app-menu-wrapper')
  const languagePopup = page.locator('.popup-language')

  await page.setViewportSize({ width: 844, height: 390 })
  await page.getByRole('button', { name: 'Menu' }).click()
  // The menu has arrived when its right edge touches that of the window, which is 844 px wide in
  // landscape.
  await expect.poll(() => menu.evaluate((panel) => panel.getBoundingClientRect().right)).toBe(844)

  await page.setViewportSize({ width: 390, height: 844 })
  await menu.locator('.language-button').click()
  await languagePopup.waitFor()
  await page.goBack()
  await languagePopup.waitFor({ state: 'detached' })
  // The browser has already gone back. The application undoes that.
  await expect.poll(() => page.url()).toContain('library')

  await page.goto(`${application.url}#/the-tall-chair/`)
  // It is enough that the element exists. `attached` does not require it to be visible.
  await page.locator('.selection-borders').waitFor({ state: 'attached' })
  await selectWithFinger(page, '#para_5', 'know')
  // Selecting a word opens two layers. The order of the list is the order in which "Back" must
  // close them, one for each step.
  for (const popup of [page.locator('.popup-dictionary'), page.locator('.context-menu-content')]) {
    await popup.waitFor()
    await page.goBack()
    await popup.waitFor({ state: 'detached' })
  }
  await expect.poll(() => page.url()).toContain('the-tall-chair')

  const paragraph = page.locator('#para_2')
  // Measured before the menu opens, for the comparison at the end.
  const width = (await paragraph.boundingBox())!.width
  await page.getByRole('button', { name: 'Menu' }).click()
  await menu.waitFor()
  // The text behind the menu must keep its line breaks.
  expect((await paragraph.boundingBox())!.width).toBe(width)
})

test('when a guest goes back from the account page, its sign-in popup closes', async () => {
  const page = await application.open('#/savedForOffline/')
  await page.getByText('Account settings').click()
  const popup = page.locator('.popup-connect')
  await popup.waitFor()
  await page.goBack()
  await popup.waitFor({ state: 'detached' })
})

test('if a message to the support team is not sent yet, the application asks before it opens another page', async () => {
  const page = await application.open('#/library/')
  await page.getByText('Contact us').last().click()
  const messageField = page.locator('.contact-us-popup textarea')
  await messageField.fill('My book has lost a page')
  // Changes the hash from inside the page, so the document with the unsent message is not reloaded
  // and the application can step in.
  const openOtherPage = () => page.evaluate(() => void (location.hash = '/faq/'))
  await openOtherPage()
  await page.locator('.confirm-popup').getByRole('button', { name: 'Cancel' }).click()
  expect(await messageField.inputValue()).toBe('My book has lost a page')
  expect(page.url()).toContain('library')
  // After "Cancel", a second attempt must ask again.
  await openOtherPage()
  await page.locator('.confirm-popup').getByRole('button', { name: 'Ok' }).click()
  await messageField.waitFor({ state: 'detached' })
  expect(page.url()).toContain('faq')
})

test('in a browser without CloseWatcher, "Back" first closes the menu and then leaves the application', async () => {
  const page = await application.newPage(phone)
  // Must run before the scripts of the application, so that they find no `CloseWatcher` from the
  // start.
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
  // A new page starts at `about:blank`. Reaching it with one more step shows that the closed menu
  // left no extra entry in the history.
  await expect.poll(() => page.url()).toBe('about:blank')
})

test('on a phone with a notch, no text or button is under it', async () => {
  const page = await application.newPage(phone)
  // The insets are set through the DevTools protocol, which needs a Chromium browser.
  const devTools = await page.context().newCDPSession(page)
  // The size and the insets change together, because turning the phone moves the notch to another
  // side.
  const setScreen = async (width: number, height: number, insets: Record<string, number>) => {
    await page.setViewportSize({ width, height })
    await devTools.send('Emulation.setSafeAreaInsetsOverride', { insets })
  }
  /** Returns the left edge of the leftmost element and the right edge of the rightmost one. */
  const getEdges = (selector: string) =>
    page.locator(selector).evaluateAll((elements) => {
      // Hidden elements have a box of zero size at 0, which would pull the left edge to 0. They
      // are left out.
      const boxes = elements
        .map((element) => element.getBoundingClientRect())
        .filter(({ width }) => width > 0)
      return [Math.min(...boxes.map(({ left }) => left)), Math.max(...boxes.map(({ right }) => right))]
    })

  // In px
  const notchSize = 59
  const toolbarHeight = 64
  await setScreen(390, 844, { top: notchSize, bottom: 34 })
  await page.goto(`${application.url}#/the-tall-chair/?paraId=para_20`)
  // The URL asks for this paragraph, which must end up just below the notch and the toolbar: its
  // top has to be above 59 + 64 - 1 = 122 px and below 59 + 64 + 60 = 183 px.
  const paragraph = page.locator('#para_20')
  await expect
    .poll(async () => (await paragraph.boundingBox())?.y)
    .toBeGreaterThan(notchSize + toolbarHeight - 1)
  expect((await paragraph.boundingBox())!.y).toBeLessThan(notchSize + toolbarHeight + 60)

  // In landscape both sides have an inset, so the content must lie between 59 px and 844 - 59 =
  // 785 px.
  await setScreen(844, 390, { left: notchSize, right: notchSize, bottom: 21 })
  for (const selector of ['.application-toolbar .v-btn', '.publication-bottom-controls button', '#para_20']) {
    // The left edge is polled until the new layout is in place. After that, the right edge can be
    // read at once.
    await expect.poll(async () => (await getEdges(selector))[0]).toBeGreaterThanOrEqual(notchSize)
    expect((await getEdges(selector))[1], selector).toBeLessThanOrEqual(844 - notchSize)
  }
})
