import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { countPlayingAudio } from './support/countPlayingAudio'
import { useApplication } from './support/useApplication'

const application = useApplication()

/** Controls that may lead to the page that is already open. */
const LINKS_TO_OPEN_PAGE = '[data-item=logo], [data-item=appName], .toolbar-item.active, [aria-current=true]'

/**
 * Describes everything that a click can change for the user. A popup that contains the `controls` is left out, because
 * closing it is not a sufficient effect.
 */
async function describeState(page: Page, controls: string): Promise<string> {
  const state = await page
    .evaluate(
      (ownControls) => [
        scrollY > 0 ? 'below the top' : 'at the top',
        document.querySelector('.nav-bar-opened') ? 'searching the book' : '',
        ...[...document.querySelectorAll('audio')].flatMap(({ paused, dataset }) =>
          paused ? [] : [`playing ${dataset.paraId}`],
        ),
        ...[...document.querySelectorAll('.-current, .v-window-item--active')].map(
          (item) => item.textContent,
        ),
        ...[...document.querySelectorAll('.v-overlay--active > *')]
          .filter((popup) => !popup.querySelector(ownControls))
          .map(({ className }) => className),
      ],
      controls,
    )
    .catch(() => [])
  return [`${page.context().pages().length} windows`, page.url(), ...state].join('\n')
}

async function undoClick(page: Page, url: string): Promise<void> {
  const [, ...newWindows] = page.context().pages()
  await Promise.all(newWindows.map((window) => window.close()))
  if (page.url() !== url) await page.goBack({ waitUntil: 'commit' })
  if ((await page.locator('.v-overlay--active').count()) || (await countPlayingAudio(page)))
    await page.reload()
}

const openMenu = async (page: Page) => {
  const menu = page.locator('.app-menu-wrapper')
  if (!(await menu.count())) await page.getByRole('button', { name: 'Menu' }).click()
  await menu.waitFor()
}

const TOOLBAR_CONTROLS = '.application-toolbar :is(a, button)'
const FOOTER_CONTROLS = '.app-footer :is(a, button)'
const MENU_CONTROLS = '.app-menu-wrapper button'
const library = { route: '', readySelector: '.library-view' }
/** The search button is the last control that appears. Before that, the others can still move. */
const book = { route: '#/the-tall-chair/', readySelector: '[data-item=searchInsideBook]' }

/** Stops the slides that change every 5 s, because they would look like the effect of a click. */
function stopSlides(): void {
  const originalSetInterval = window.setInterval
  const longestDelay = 2 ** 31 - 1
  const getDelay = (ms?: number) => (ms === 5000 ? longestDelay : ms)
  window.setInterval = ((run: () => void, ms?: number) =>
    originalSetInterval(run, getDelay(ms))) as typeof setInterval
}

test.each([
  { area: 'toolbar of the library', ...library, controls: TOOLBAR_CONTROLS, minCount: 5 },
  { area: 'footer of the library', ...library, controls: FOOTER_CONTROLS, minCount: 20 },
  { area: 'menu of the library', ...library, controls: MENU_CONTROLS, minCount: 2 },
  { area: 'toolbar of a book', ...book, controls: TOOLBAR_CONTROLS, minCount: 2 },
  { area: 'menu of a book', ...book, controls: MENU_CONTROLS, minCount: 3 },
  {
    area: 'About page',
    route: '#/about/',
    readySelector: '.about-view',
    controls: '.about-view > :not(.section-two) :is(a, button)',
    minCount: 35,
  },
  {
    area: 'example on the About page',
    route: '#/about/',
    readySelector: '.excerpt-start:not(.-waiting)',
    controls: '.section-two :is(a, button)',
    minCount: 6,
  },
])(
  'a click on any button or link has an effect: $area',
  async ({ route, readySelector, controls, minCount }) => {
    const page = await application.newPage()
    await page.addInitScript(stopSlides)
    await page.goto(application.url + route)
    await page.route('https://*.example/**', (download) => download.fulfill({ body: 'An installer' }))
    const url = page.url()
    const allControls = page.locator(controls).filter({ visible: true })
    let clickCount = 0
    for (; ; clickCount += 1) {
      // A page that was still loading can appear even after the test has gone back.
      await expect
        .poll(async () => {
          if (page.url() !== url) await page.goto(url)
          return page.locator(readySelector).isVisible()
        })
        .toBe(true)
      if (controls === MENU_CONTROLS) await openMenu(page)
      await allControls.first().waitFor()
      if (clickCount === (await allControls.count())) break
      const control = allControls.nth(clickCount)
      const name = (await control.getAttribute('aria-label')) ?? (await control.innerText())
      const mayHaveNoEffect = await control.evaluate(
        (element, links) => element.closest(links) !== null,
        LINKS_TO_OPEN_PAGE,
      )
      await control.scrollIntoViewIfNeeded()
      const stateBefore = await describeState(page, controls)
      await control.click()
      if (!mayHaveNoEffect)
        await expect.poll(() => describeState(page, controls), { message: name }).not.toBe(stateBefore)
      await undoClick(page, url)
    }
    expect(clickCount).toBeGreaterThanOrEqual(minCount)
    await page.context().close()
  },
  400_000,
)

test.each([390, 1400])(
  'in a window that is %i px wide, a second click on the menu button closes the menu',
  async (width) => {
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
  },
)
