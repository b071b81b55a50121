import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { countPlayingAudio } from './support/countPlayingAudio'
import { useApplication } from './support/useApplication'

const application = useApplication()

/** These may lead to the page that is shown. */
const HOME = '[data-item=logo], [data-item=appName], .toolbar-item.active, [aria-current=true]'

/** Everything that a press can change for the visitor; that its own menu closes is no effect. */
async function look(page: Page, controls: string): Promise<string> {
  const shown = await page
    .evaluate(
      (own) => [
        scrollY > 0 ? 'below the top' : 'at the top',
        document.querySelector('.nav-bar-opened') ? 'searching the book' : '',
        ...[...document.querySelectorAll('audio')].flatMap(({ paused, dataset }) =>
          paused ? [] : [`hearing ${dataset.paraId}`],
        ),
        ...[...document.querySelectorAll('.-current, .v-window-item--active')].map(
          (shown) => shown.textContent,
        ),
        ...[...document.querySelectorAll('.v-overlay--active > *')]
          .filter((popup) => !popup.querySelector(own))
          .map(({ className }) => className),
      ],
      controls,
    )
    .catch(() => [])
  return [`${page.context().pages().length} windows`, page.url(), ...shown].join('\n')
}

async function undoPress(page: Page, address: string): Promise<void> {
  const [, ...others] = page.context().pages()
  await Promise.all(others.map((other) => other.close()))
  if (page.url() !== address) await page.goBack({ waitUntil: 'commit' })
  if ((await page.locator('.v-overlay--active').count()) || (await countPlayingAudio(page)))
    await page.reload()
}

const openMenu = async (page: Page) => {
  const menu = page.locator('.app-menu-wrapper')
  if (!(await menu.count())) await page.getByRole('button', { name: 'Menu' }).click()
  await menu.waitFor()
}

const inToolbar = '.application-toolbar :is(a, button)'
const inFooter = '.app-footer :is(a, button)'
const inMenu = '.app-menu-wrapper button'
const inAbout = '.about-view > :not(.section-two) :is(a, button)'
const inExcerpt = '.section-two :is(a, button)'
const book = '#/the-tall-chair/'
/** The search is the last of a book's controls to come, and would move the others. */
const pageOf = {
  library: '.library-view',
  book: '[data-item=searchInsideBook]',
  about: '.about-view',
  excerpt: '.excerpt-start:not(.-waiting)',
}

/** Slides that change by themselves would make up for a press in vain. */
function stopSlides(): void {
  const repeat = window.setInterval
  const delay = (ms?: number) => (ms === 5000 ? 2 ** 31 - 1 : ms)
  window.setInterval = ((run: () => void, ms?: number) => repeat(run, delay(ms))) as typeof setInterval
}

test.each([
  { place: 'library', route: '', controls: inToolbar, least: 5 },
  { place: 'library', route: '', controls: inFooter, least: 20 },
  { place: 'library', route: '', controls: inMenu, least: 2 },
  { place: 'book', route: book, controls: inToolbar, least: 2 },
  { place: 'book', route: book, controls: inMenu, least: 3 },
  { place: 'about', route: '#/about/', controls: inAbout, least: 35 },
  { place: 'excerpt', route: '#/about/', controls: inExcerpt, least: 6 },
] as const)(
  'nothing is pressed in vain: $place, $controls',
  async ({ place, route, controls, least }) => {
    const page = await application.newPage()
    await page.addInitScript(stopSlides)
    await page.goto(application.url + route)
    await page.route('https://*.example/**', (download) => download.fulfill({ body: 'An installer' }))
    const address = page.url()
    const all = page.locator(controls).filter({ visible: true })
    let pressed = 0
    for (; ; pressed += 1) {
      // A page that was a moment on its way may come after the way back.
      await expect
        .poll(async () => {
          if (page.url() !== address) await page.goto(address)
          return page.locator(pageOf[place]).isVisible()
        })
        .toBe(true)
      if (controls === inMenu) await openMenu(page)
      await all.first().waitFor()
      if (pressed === (await all.count())) break
      const control = all.nth(pressed)
      const name = (await control.getAttribute('aria-label')) ?? (await control.innerText())
      const mayStay = await control.evaluate((element, home) => element.closest(home) !== null, HOME)
      await control.scrollIntoViewIfNeeded()
      const before = await look(page, controls)
      await control.click()
      if (!mayStay) await expect.poll(() => look(page, controls), { message: name }).not.toBe(before)
      await undoPress(page, address)
    }
    expect(pressed).toBeGreaterThanOrEqual(least)
    await page.context().close()
  },
  400_000,
)

test.each([390, 1400])('a second press on the menu button closes the menu at %i px', async (width) => {
  const page = await application.open('', { viewport: { width, height: 800 } })
  const button = page.getByRole('button', { name: 'Menu' })
  const menu = page.locator('.app-menu-wrapper')
  await button.click()
  await menu.waitFor()
  await button.click()
  await menu.waitFor({ state: 'detached' })
  await button.click()
  await menu.waitFor()
  await page.context().close()
})
