import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { countPlayingAudio } from './support/countPlayingAudio'
import { desktop } from './support/desktop'
import {
  dragFinger,
  findWordCenter,
  readSelectedText,
  selectWithFinger,
  selectWithMouse,
} from './support/selectWords'
import { touchscreen } from './support/touchscreen'
import { useApplication } from './support/useApplication'

const application = useApplication()

const PARAGRAPH = '#para_5'

/** Opens a book, and waits for the component with which the user selects text. */
async function openBook(profile: typeof desktop): Promise<Page> {
  const page = await application.open('#/the-tall-chair/', profile)
  await page.locator('.selection-borders').waitFor({ state: 'attached' })
  await page.locator(PARAGRAPH).scrollIntoViewIfNeeded()
  return page
}

const readMenuLabels = (page: Page): Promise<string[]> => page.locator('.context-menu .v-btn').allInnerTexts()

test('the selection menu moves with the selected words, and closes when the user plays them', async () => {
  const page = await openBook(desktop)
  await selectWithMouse(page, PARAGRAPH, 'know how things are')
  await expect.poll(() => readMenuLabels(page)).toEqual(expect.arrayContaining(['Play', 'Copy', 'Share']))

  const menu = page.locator('.context-menu-content')
  const menuTop = (await menu.boundingBox())!.y
  await page.mouse.wheel(0, 60)
  await expect.poll(async () => (await menu.boundingBox())!.y).toBeCloseTo(menuTop - 60, 0)

  const words = page.locator('.book-text-selection').last()
  const getDistance = async () => (await menu.boundingBox())!.y - (await words.boundingBox())!.y
  const distance = await getDistance()
  // Moves the words down, like a paragraph note above them that loads late.
  await page.locator('#para_4').evaluate((paragraph) => (paragraph.style.paddingTop = '100px'))
  await expect.poll(async () => (await words.boundingBox())!.y).toBeGreaterThan(menuTop - 60)
  await expect.poll(getDistance).toBeCloseTo(distance, 0)

  await page.getByRole('button', { name: 'Play', exact: true }).click()
  await expect.poll(() => countPlayingAudio(page)).toBe(1)
  await expect.poll(() => readSelectedText(page)).toBe('')
  await expect.poll(() => menu.count()).toBe(0)
})

test.each([
  ['before the dictionary opens', false],
  ['when the dictionary is open', true],
])(
  'the tab key moves the focus to the selection menu %s, and Escape closes first the dictionary, then the menu',
  async (_time, isDictionaryOpen) => {
    const page = await openBook(desktop)
    await selectWithMouse(page, PARAGRAPH, 'know')
    const menu = page.locator('.context-menu-content')
    const dictionary = page.locator('.popup-dictionary')
    await (isDictionaryOpen ? dictionary : menu).waitFor()
    await page.keyboard.press('Tab')
    await dictionary.waitFor()
    await dictionary.evaluate((popup) => Promise.all(popup.getAnimations().map(({ finished }) => finished)))
    await expect.poll(() => menu.locator('.active-category:focus').count()).toBe(1)
    await page.keyboard.press('Escape')
    await expect.poll(() => dictionary.count()).toBe(0)
    expect(await readSelectedText(page)).toBe('know')
    await page.keyboard.press('Escape')
    await expect.poll(() => menu.count()).toBe(0)
    expect(await readSelectedText(page)).toBe('')
  },
)

test.each([
  ['a mouse', desktop, selectWithMouse],
  ['a finger', touchscreen, selectWithFinger],
])(
  'with %s, a new selection can start on words that are already selected',
  async (_device, profile, selectWords) => {
    const page = await openBook(profile)
    for (const words of ['know how things are', 'how things', 'things']) {
      await selectWords(page, PARAGRAPH, words)
    }
    await expect.poll(() => readMenuLabels(page)).toContain('Copy')
  },
)

test('on a touchscreen, holding a finger on a word selects it, and dragging the handle selects more', async () => {
  const page = await openBook(touchscreen)
  await selectWithFinger(page, PARAGRAPH, 'know')
  await expect.poll(() => readMenuLabels(page)).toEqual(expect.arrayContaining(['Play', 'Copy', 'Share']))

  const handle = (await page.locator('.end-border').boundingBox())!
  const grip = { x: handle.x + handle.width / 2, y: handle.y + handle.height / 2 }
  await dragFinger(page, grip, await findWordCenter(page, PARAGRAPH, 'things'))
  expect(await readSelectedText(page)).toBe('know how things')
  await expect.poll(() => readMenuLabels(page)).toEqual(expect.arrayContaining(['Play', 'Copy', 'Share']))
})

test('on a phone, guests can reach all entries of the selection menu with its arrow', async () => {
  const page = await openBook(touchscreen)
  await selectWithFinger(page, PARAGRAPH, 'know')
  await page.locator('.context-menu .slider-next').tap()
  const entries = page.locator('.context-menu .slider-wrapper')
  await expect.poll(() => entries.evaluate(({ scrollLeft }) => scrollLeft)).toBeGreaterThan(0)
})

test('the space key starts and pauses the narration, unless a control has the focus', async () => {
  const page = await openBook(desktop)
  await page.keyboard.press('Space')
  await expect.poll(() => countPlayingAudio(page)).toBe(1)
  await page.keyboard.press('Space')
  await expect.poll(() => countPlayingAudio(page)).toBe(0)

  await page.getByRole('tab', { name: 'Brief Introduction' }).focus()
  await page.keyboard.press('Space')
  await expect.poll(() => page.getByRole('tab', { selected: true }).innerText()).toBe('Brief Introduction')
  expect(await countPlayingAudio(page)).toBe(0)
})
