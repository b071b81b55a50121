import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { storeNightTheme } from './support/storeNightTheme'
import { countPlayingAudio } from './support/countPlayingAudio'
import { getStore } from './support/getStore'
import { phone } from './support/phone'
import { signInAs } from './support/signInAs'
import { useApplication } from './support/useApplication'

const application = useApplication()

const BAND = '.scrubber'
const FLOATING_BUTTON = '.floating-button-wrapper'

interface Sight {
  /** The voice and the mark belong to the same word. */
  isInStep: boolean
  paraId: string
}

const getTop = (page: Page, selector: string): Promise<number> =>
  page.locator(selector).evaluate((element) => element.getBoundingClientRect().top)

/** Looks, within one frame, where the sound is and which word the mark ends at. */
const compareVoiceAndMark = async (page: Page): Promise<Sight | undefined> =>
  (await getStore(page)).evaluate(async ({ getters }, band) => {
    await new Promise(requestAnimationFrame)
    const audio = [...document.querySelectorAll('audio')].find(({ paused }) => !paused)
    const mark = document.querySelector(`${band} .highlighter`)?.getBoundingClientRect()
    const paraId = getters['PlaybackStore/getCurrentParaId']
    if (!audio || !mark || !paraId) return undefined
    // The element's clock goes on while the frame is drawn.
    const words = [0, 40].map((ms) =>
      getters['PublicationStore/getLocatorByTime']('the-tall-chair', paraId, audio.currentTime * 1000 - ms),
    )
    const ends = words.map((word) => {
      const name = `word-element-${word?.replaceAll('.', '-')}`
      return document.getElementsByClassName(name)[0]?.getBoundingClientRect()
    })
    const isInStep = ends.some(
      (word) =>
        word &&
        Math.abs(word.right - mark.right) < 8 &&
        word.top >= mark.top - 12 &&
        word.bottom <= mark.bottom + 12,
    )
    return { isInStep, paraId }
  }, BAND)

test.each([
  ['phone', phone],
  ['desktop', { viewport: { width: 1400, height: 900 } }],
])('someone opens a book, hears it and leaves (%s)', async (_device, profile) => {
  const page = await application.open('', profile)
  await page.getByRole('link', { name: 'The Tall Chair' }).first().click()
  await page.getByRole('heading', { name: 'Page Ninety-One' }).waitFor()

  await page.getByRole('button', { name: 'Play book' }).click()
  await page.locator(BAND).waitFor()
  const sights: Sight[] = []
  const paragraphs = (): Set<string> => new Set(sights.map(({ paraId }) => paraId))
  while (sights.length < 20 || paragraphs().size < 3) {
    const sight = await compareVoiceAndMark(page)
    if (sight) sights.push(sight)
  }
  expect(sights.filter(({ isInStep }) => !isInStep).length / sights.length).toBeLessThan(0.1)

  await page.locator(`${BAND} .control-button button, ${FLOATING_BUTTON}`).first().click()
  await expect.poll(() => countPlayingAudio(page)).toBe(0)
  const getReadingArea = () => page.locator('.book-scroll-block').getAttribute('data-reading-area')
  for (let screen = 0; screen < 5; screen += 1) {
    const seen = await getReadingArea()
    await page.evaluate(() => scrollBy(0, innerHeight))
    await expect.poll(getReadingArea).not.toBe(seen)
  }
  const playHere = page.locator(FLOATING_BUTTON)
  await playHere.click()
  await expect.poll(() => countPlayingAudio(page)).toBe(1)
  const third = profile.viewport.height / 3
  await expect.poll(() => getTop(page, BAND)).toBeGreaterThan(third - 120)
  expect(await getTop(page, BAND)).toBeLessThan(third + 120)

  await page.getByRole('button', { name: 'Library' }).first().click()
  await page.getByRole('heading', { name: 'Library' }).waitFor()
  expect(await countPlayingAudio(page)).toBe(0)
})

/** Looks each time when the lines have been broken anew, before anybody sees them. */
const watchSpokenLine = async (page: Page) =>
  (await getStore(page)).evaluateHandle(({ getters }) => {
    const text = document.querySelector('.book-scroll-class')!
    const seen = { layouts: 0, misses: 0 }
    let width = text.clientWidth
    new ResizeObserver(() => {
      if (width === text.clientWidth) return
      width = text.clientWidth
      const name = `word-element-${getters['PlaybackStore/getCurrentLocator']?.replaceAll('.', '-')}`
      const word = document.getElementsByClassName(name)[0]?.getBoundingClientRect()
      seen.layouts += 1
      if (!word || word.top < 64 || word.bottom > innerHeight - 48) seen.misses += 1
    }).observe(text)
    return seen
  })

test('whoever turns the phone goes on seeing the line that is read', async () => {
  const page = await application.open('#/the-tall-chair/?paraId=para_20', phone)
  await page.locator('#para_20').waitFor()
  await page.locator('#fab').click()
  await page.locator(BAND).waitFor()
  const seen = await watchSpokenLine(page)
  for (let turn = 1; turn <= 8; turn += 1) {
    const { width, height } = page.viewportSize()!
    await page.setViewportSize({ width: height, height: width })
    await expect.poll(() => seen.evaluate(({ layouts }) => layouts)).toBe(turn)
  }
  expect(await seen.evaluate(({ misses }) => misses)).toBe(0)
  expect(await countPlayingAudio(page)).toBe(1)
})

test('whoever silences a voice that calls him back stays where he is, and hears it from there at once', async () => {
  const page = await application.open('#/the-tall-chair/?paraId=para_20', {
    viewport: { width: 1400, height: 900 },
  })
  await page.locator('#para_20').waitFor()
  const getPosition = () => page.evaluate(() => scrollY)
  const button = (await page.locator('#fab').boundingBox())!
  // A button that is busy lets a press through to what lies behind it.
  const press = () => page.mouse.click(button.x + button.width / 2, button.y + button.height / 2)
  await press()
  await expect.poll(() => countPlayingAudio(page)).toBe(1)
  await page.mouse.move(700, 400)
  await page.mouse.wheel(0, 4000)
  await expect.poll(getPosition).toBeGreaterThan(6000)
  const away = await getPosition()
  await page.waitForFunction((top) => scrollY < top - 50, away)
  await press()
  await press()
  await expect.poll(() => countPlayingAudio(page)).toBe(1)
  expect(await getPosition()).toBeGreaterThan(away - 2000)
})

test('whoever goes to the next chapter while the voice reads is not called back', async () => {
  const page = await application.open('#/the-tall-chair/', { viewport: { width: 1400, height: 900 } })
  await page.getByRole('button', { name: 'Play book' }).click()
  await expect.poll(() => countPlayingAudio(page)).toBe(1)
  await page.getByRole('button', { name: 'Next', exact: true }).click()
  await expect.poll(() => countPlayingAudio(page)).toBe(0)
  await expect.poll(() => getTop(page, '.item:has(#para_29)')).toBeCloseTo(64, 0)
})

test('each chapter that is chosen begins below the toolbar and is marked, wherever the reader comes from', async () => {
  const route = '#/the-tall-chair/?paraId=para_40&openOffset=-300'
  const page = await application.open(route, { viewport: { width: 1400, height: 900 } })
  await page.getByRole('button', { name: 'Table of contents' }).click()
  for (const [chapter, paragraph] of [
    ['The One Who Never Guessed', 'para_219'],
    ['Three Bad Readers', 'para_29'],
    ['Page Ninety-One', 'para_1'],
  ] as const) {
    await page.locator('.toc-body').getByText(chapter).click()
    await expect.poll(() => getTop(page, `.item:has(#${paragraph})`)).toBeCloseTo(64, -1)
    await expect.poll(() => page.locator('.current-para-title').innerText()).toBe(chapter)
    expect(await page.locator('.toc-body .selected').innerText()).toBe(chapter)
  }
})

test('by night, one work of a collection leads to the next', async () => {
  const page = await application.newPage()
  await storeNightTheme(page)
  await page.goto(`${application.url}#/the-night-baker/`)
  await page.getByRole('button', { name: 'Play book' }).click()
  await expect.poll(() => countPlayingAudio(page)).toBe(1)

  // From now on every frame is looked at.
  await page.evaluate(() => {
    const faults = new Set<string>()
    const look = (): void => {
      const ids = [...document.querySelectorAll('.item [id^=para_]')].map(({ id }) => id)
      if (new Set(ids).size < ids.length) faults.add('a paragraph twice')
      if ([...document.querySelectorAll('audio')].filter(({ paused }) => !paused).length > 1)
        faults.add('two voices')
      if (!document.body.classList.contains('night-theme-template')) faults.add('daylight')
      requestAnimationFrame(look)
    }
    look()
    Object.assign(window, { faults })
  })
  const next = page.locator('.is-last button.pub-nav')
  await next.scrollIntoViewIfNeeded()
  await next.click()
  await page.waitForURL((url) => !url.hash.includes('the-night-baker'))
  await page.getByRole('button', { name: 'Play book' }).waitFor()
  expect(await page.evaluate(() => [...(Reflect.get(window, 'faults') as Set<string>)])).toEqual([])
})

test('a book ends with suggested books, and its last paragraph stays in line with the others', async () => {
  const page = await application.newPage({ viewport: { width: 1920, height: 900 } })
  const reader = { id: 'suggested', name: 'Ada', suggestions: ['a-letter-by-snail'] }
  await signInAs(page, application.url, reader)
  await page.goto(`${application.url}#/the-two-bowls/`)
  await page.locator('.is-last .suggested-wrapper').waitFor()
  const getEdges = () =>
    page.locator('.book-content-item').evaluateAll((texts) =>
      texts.map((text) => {
        const { left, right } = text.getBoundingClientRect()
        return `${left} ${right}`
      }),
    )
  expect(new Set(await getEdges()).size).toBe(1)
})

test('a link leads to its passage, once', async () => {
  const page = await application.newPage()
  const isMeta = (address: string): boolean => address.includes('booksSeo')
  let openings = 0
  page.on('request', (request) => {
    if (isMeta(request.url())) openings += 1
  })
  const passage = 'paraId=para_40&selectionString=40.0~40.12&openOffset=-100'
  await page.goto(`${application.url}#/the-tall-chair/?${passage}`)
  const mark = page.locator('#para_40 .search-sentence')
  await mark.waitFor()
  expect(await mark.innerText()).toBe('Mrs Oduya was a')
  await page.waitForURL((url) => url.hash === '#/the-tall-chair/')
  await page.getByRole('button', { name: 'Play selection' }).waitFor()
  expect(await getTop(page, '#para_40')).toBeCloseTo(164, -1)
  expect(openings).toBe(1)

  const getPosition = () => page.evaluate(() => scrollY)
  await page.mouse.wheel(0, 2000)
  await expect.poll(getPosition).toBeGreaterThan(6000)
  await page.setViewportSize({ width: 1000, height: 800 })
  await page.locator('#para_60').waitFor()
  expect(await getPosition()).toBeGreaterThan(6000)

  // The same again, from the address bar of the open book.
  await page.goto(`${application.url}#/the-tall-chair/?paraId=para_90`)
  await page.waitForURL((url) => url.hash === '#/the-tall-chair/')
  await expect.poll(() => page.locator('#para_90').isVisible()).toBe(true)
  await expect.poll(() => getTop(page, '#para_90')).toBeCloseTo(64, -1)

  // And once more, after reading on.
  await page.mouse.wheel(0, 1000)
  await expect.poll(() => getTop(page, '#para_90')).toBeLessThan(-500)
  await page.goto(`${application.url}#/the-tall-chair/?paraId=para_90`)
  await expect.poll(() => getTop(page, '#para_90')).toBeCloseTo(64, -1)
  expect(openings).toBe(1)

  await page.pdf()
  expect(await getTop(page, '#para_90')).toBeCloseTo(64, -1)
})
