import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { desktop } from './support/desktop'
import { storeNightTheme } from './support/storeNightTheme'
import { countPlayingAudio } from './support/countPlayingAudio'
import { getStore } from './support/getStore'
import { phone } from './support/phone'
import { signInAs } from './support/signInAs'
import { useApplication } from './support/useApplication'

const application = useApplication()

const SCRUBBER = '.scrubber'
const FLOATING_BUTTON = '.floating-button-wrapper'
/** In px. The reader scrolls a paragraph to the lower edge of the toolbar. */
const TOOLBAR_HEIGHT = 64

interface HighlightCheck {
  /** Whether the highlight ends at the word that is spoken. */
  isAtSpokenWord: boolean
  paraId: string
}

const getTop = (page: Page, selector: string): Promise<number> =>
  page.locator(selector).evaluate((element) => element.getBoundingClientRect().top)

/** Compares the highlight with the spoken word, within a single frame. Returns undefined if nothing plays. */
const checkHighlight = async (page: Page): Promise<HighlightCheck | undefined> =>
  (await getStore(page)).evaluate(async ({ getters }, scrubber) => {
    await new Promise(requestAnimationFrame)
    const audio = [...document.querySelectorAll('audio')].find(({ paused }) => !paused)
    const highlight = document.querySelector(`${scrubber} .highlighter`)?.getBoundingClientRect()
    const paraId = getters['PlaybackStore/getCurrentParaId']
    if (!audio || !highlight || !paraId) return undefined
    // The audio continues while the frame is rendered, so the word of 40 ms ago is right, too.
    const locators = [0, 40].map((ms) =>
      getters['PublicationStore/getLocatorByTime']('the-tall-chair', paraId, audio.currentTime * 1000 - ms),
    )
    const wordBoxes = locators.map((locator) => {
      const className = `word-element-${locator?.replaceAll('.', '-')}`
      return document.getElementsByClassName(className)[0]?.getBoundingClientRect()
    })
    const isAtSpokenWord = wordBoxes.some(
      (word) =>
        word &&
        Math.abs(word.right - highlight.right) < 8 &&
        word.top >= highlight.top - 12 &&
        word.bottom <= highlight.bottom + 12,
    )
    return { isAtSpokenWord, paraId }
  }, SCRUBBER)

test.each([
  ['phone', phone],
  ['desktop', desktop],
])(
  'the spoken word is highlighted, and the narration can continue from another position (%s)',
  async (_device, profile) => {
    const page = await application.open('', profile)
    await page.getByRole('link', { name: 'The Tall Chair' }).first().click()
    await page.getByRole('heading', { name: 'Page Ninety-One' }).waitFor()

    await page.getByRole('button', { name: 'Play book' }).click()
    await page.locator(SCRUBBER).waitFor()
    const checks: HighlightCheck[] = []
    const countParagraphs = (): number => new Set(checks.map(({ paraId }) => paraId)).size
    while (checks.length < 20 || countParagraphs() < 3) {
      const check = await checkHighlight(page)
      if (check) checks.push(check)
    }
    const misses = checks.filter(({ isAtSpokenWord }) => !isAtSpokenWord)
    expect(misses.length / checks.length).toBeLessThan(0.1)

    await page.locator(`${SCRUBBER} .control-button button, ${FLOATING_BUTTON}`).first().click()
    await expect.poll(() => countPlayingAudio(page)).toBe(0)
    const getReadingArea = () => page.locator('.book-scroll-block').getAttribute('data-reading-area')
    for (let screen = 0; screen < 5; screen += 1) {
      const previousArea = await getReadingArea()
      await page.evaluate(() => scrollBy(0, innerHeight))
      await expect.poll(getReadingArea).not.toBe(previousArea)
    }
    await page.locator(FLOATING_BUTTON).click()
    await expect.poll(() => countPlayingAudio(page)).toBe(1)
    // The narration continues from the line at a third of the screen's height.
    const thirdScreen = profile.viewport.height / 3
    await expect.poll(() => getTop(page, SCRUBBER)).toBeGreaterThan(thirdScreen - 120)
    expect(await getTop(page, SCRUBBER)).toBeLessThan(thirdScreen + 120)

    await page.getByRole('button', { name: 'Library' }).first().click()
    await page.getByRole('heading', { name: 'Library' }).waitFor()
    expect(await countPlayingAudio(page)).toBe(0)
  },
)

/**
 * Counts how often the width of the text changes, and how often the spoken word is not visible directly after that. The
 * observer runs before the browser paints the frame, so the user would see each miss.
 */
const watchSpokenWord = async (page: Page) =>
  (await getStore(page)).evaluateHandle(({ getters }) => {
    const text = document.querySelector('.book-scroll-class')!
    const counts = { layouts: 0, misses: 0 }
    let width = text.clientWidth
    new ResizeObserver(() => {
      if (width === text.clientWidth) return
      width = text.clientWidth
      const className = `word-element-${getters['PlaybackStore/getCurrentLocator']?.replaceAll('.', '-')}`
      const word = document.getElementsByClassName(className)[0]?.getBoundingClientRect()
      counts.layouts += 1
      // The toolbar covers the upper 64 px of the window, and the progress toolbar the lower 48 px.
      if (!word || word.top < 64 || word.bottom > innerHeight - 48) counts.misses += 1
    }).observe(text)
    return counts
  })

test('the spoken word stays visible when the user rotates the phone', async () => {
  const page = await application.open('#/the-tall-chair/?paraId=para_20', phone)
  await page.locator('#para_20').waitFor()
  await page.locator('#fab').click()
  await page.locator(SCRUBBER).waitFor()
  const counts = await watchSpokenWord(page)
  for (let rotations = 1; rotations <= 8; rotations += 1) {
    const { width, height } = page.viewportSize()!
    await page.setViewportSize({ width: height, height: width })
    await expect.poll(() => counts.evaluate(({ layouts }) => layouts)).toBe(rotations)
  }
  expect(await counts.evaluate(({ misses }) => misses)).toBe(0)
  expect(await countPlayingAudio(page)).toBe(1)
})

test('after scrolling away from the spoken word and pausing, the narration starts at the new position', async () => {
  const page = await application.open('#/the-tall-chair/?paraId=para_20', desktop)
  await page.locator('#para_20').waitFor()
  const getPosition = () => page.evaluate(() => scrollY)
  const buttonBox = (await page.locator('#fab').boundingBox())!
  // Clicks the position instead of the element. If the button is busy, the click hits what is behind it, as for a user.
  const clickButton = () =>
    page.mouse.click(buttonBox.x + buttonBox.width / 2, buttonBox.y + buttonBox.height / 2)
  await clickButton()
  await expect.poll(() => countPlayingAudio(page)).toBe(1)
  await page.mouse.move(700, 400)
  await page.mouse.wheel(0, 4000)
  await expect.poll(getPosition).toBeGreaterThan(6000)
  const newPosition = await getPosition()
  // The page starts to scroll back to the spoken word.
  await page.waitForFunction((top) => scrollY < top - 50, newPosition)
  // The first click pauses the narration, and the second one starts it again.
  await clickButton()
  await clickButton()
  await expect.poll(() => countPlayingAudio(page)).toBe(1)
  expect(await getPosition()).toBeGreaterThan(newPosition - 2000)
})

test('going to the next chapter stops the narration, so that it does not scroll the page back', async () => {
  const page = await application.open('#/the-tall-chair/', desktop)
  await page.getByRole('button', { name: 'Play book' }).click()
  await expect.poll(() => countPlayingAudio(page)).toBe(1)
  await page.getByRole('button', { name: 'Next', exact: true }).click()
  await expect.poll(() => countPlayingAudio(page)).toBe(0)
  await expect.poll(() => getTop(page, '.item:has(#para_29)')).toBeCloseTo(TOOLBAR_HEIGHT, 0)
})

test('a click in the table of contents shows the chapter below the toolbar and selects it in the list', async () => {
  const route = '#/the-tall-chair/?paraId=para_40&openOffset=-300'
  const page = await application.open(route, desktop)
  await page.getByRole('button', { name: 'Table of contents' }).click()
  for (const [chapter, paragraph] of [
    ['The One Who Never Guessed', 'para_219'],
    ['Three Bad Readers', 'para_29'],
    ['Page Ninety-One', 'para_1'],
  ] as const) {
    await page.locator('.toc-body').getByText(chapter).click()
    await expect.poll(() => getTop(page, `.item:has(#${paragraph})`)).toBeCloseTo(TOOLBAR_HEIGHT, -1)
    await expect.poll(() => page.locator('.current-para-title').innerText()).toBe(chapter)
    expect(await page.locator('.toc-body .selected').innerText()).toBe(chapter)
  }
})

test('changing to the next book of a collection keeps the night theme, and never shows both books', async () => {
  const page = await application.newPage()
  await storeNightTheme(page)
  await page.goto(`${application.url}#/the-night-baker/`)
  await page.getByRole('button', { name: 'Play book' }).click()
  await expect.poll(() => countPlayingAudio(page)).toBe(1)

  // Checks every frame from now on.
  await page.evaluate(() => {
    const faults = new Set<string>()
    const checkFrame = (): void => {
      const ids = [...document.querySelectorAll('.item [id^=para_]')].map(({ id }) => id)
      if (new Set(ids).size < ids.length) faults.add('duplicate paragraph')
      if ([...document.querySelectorAll('audio')].filter(({ paused }) => !paused).length > 1)
        faults.add('two narrations')
      if (!document.body.classList.contains('night-theme-template')) faults.add('no night theme')
      requestAnimationFrame(checkFrame)
    }
    checkFrame()
    Object.assign(window, { faults })
  })
  const nextButton = page.locator('.is-last button.pub-nav')
  await nextButton.scrollIntoViewIfNeeded()
  await nextButton.click()
  await page.waitForURL((url) => !url.hash.includes('the-night-baker'))
  await page.getByRole('button', { name: 'Play book' }).waitFor()
  expect(await page.evaluate(() => [...(Reflect.get(window, 'faults') as Set<string>)])).toEqual([])
})

test('the last paragraph of a book is aligned with the others, although suggested books follow it', async () => {
  const page = await application.newPage({ viewport: { width: 1920, height: 900 } })
  const user = { id: 'suggested', name: 'Ada', suggestions: ['a-letter-by-snail'] }
  await signInAs(page, application.url, user)
  await page.goto(`${application.url}#/the-two-bowls/`)
  await page.locator('.is-last .suggested-wrapper').waitFor()
  const getEdges = () =>
    page.locator('.book-content-item').evaluateAll((paragraphs) =>
      paragraphs.map((paragraph) => {
        const { left, right } = paragraph.getBoundingClientRect()
        return `${left} ${right}`
      }),
    )
  expect(new Set(await getEdges()).size).toBe(1)
})

test('a link to a passage opens the book there, and does not move the text again later', async () => {
  const page = await application.newPage()
  let openingCount = 0
  page.on('request', (request) => {
    // The application sends this request each time it opens a book.
    if (request.url().includes('booksSeo')) openingCount += 1
  })
  const passageQuery = 'paraId=para_40&selectionString=40.0~40.12&openOffset=-100'
  await page.goto(`${application.url}#/the-tall-chair/?${passageQuery}`)
  const highlight = page.locator('#para_40 .search-sentence')
  await highlight.waitFor()
  expect(await highlight.innerText()).toBe('Mrs Oduya was a')
  await page.waitForURL((url) => url.hash === '#/the-tall-chair/')
  await page.getByRole('button', { name: 'Play selection' }).waitFor()
  expect(await getTop(page, '#para_40')).toBeCloseTo(TOOLBAR_HEIGHT + 100, -1)
  expect(openingCount).toBe(1)

  const getPosition = () => page.evaluate(() => scrollY)
  await page.mouse.wheel(0, 2000)
  await expect.poll(getPosition).toBeGreaterThan(6000)
  await page.setViewportSize({ width: 1000, height: 800 })
  await page.locator('#para_60').waitFor()
  expect(await getPosition()).toBeGreaterThan(6000)

  // The user enters a link to another passage of the open book.
  await page.goto(`${application.url}#/the-tall-chair/?paraId=para_90`)
  await page.waitForURL((url) => url.hash === '#/the-tall-chair/')
  await expect.poll(() => page.locator('#para_90').isVisible()).toBe(true)
  await expect.poll(() => getTop(page, '#para_90')).toBeCloseTo(TOOLBAR_HEIGHT, -1)

  // After scrolling away, the same link works again.
  await page.mouse.wheel(0, 1000)
  await expect.poll(() => getTop(page, '#para_90')).toBeLessThan(-500)
  await page.goto(`${application.url}#/the-tall-chair/?paraId=para_90`)
  await expect.poll(() => getTop(page, '#para_90')).toBeCloseTo(TOOLBAR_HEIGHT, -1)
  expect(openingCount).toBe(1)

  // Printing must not move the text.
  await page.pdf()
  expect(await getTop(page, '#para_90')).toBeCloseTo(TOOLBAR_HEIGHT, -1)
})
