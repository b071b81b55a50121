import type { FrameLocator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openNewCompilation } from './support/openNewCompilation'
import { phone } from './support/phone'
import { useApplication } from './support/useApplication'

const application = useApplication()

type Place = Page | FrameLocator

const toolbar = (place: Place) => place.locator('.compilation-edit-toolbar')
const press = (place: Place, name: string) => toolbar(place).getByRole('button', { name }).click()
const edit = (place: Place) => place.locator('.meta-info').getByRole('button', { name: 'Edit' }).click()
const move = (place: Page, paraId: string, direction: string) =>
  place.locator(`.control-${paraId}`).getByRole('button', { name: direction }).click()

async function addSection(place: Place, title: string): Promise<void> {
  await press(place, 'Add section')
  const popup = place.locator('.create-section-popup')
  await popup.locator('input').fill(title)
  await popup.getByRole('button', { name: 'Save' }).click()
  await popup.waitFor({ state: 'hidden' })
}

/** What stands on the screen, headings that are edited included. */
const readTexts = (place: Place): Promise<string[]> =>
  place
    .locator('.item')
    .evaluateAll((items) =>
      items.map(
        (item) => item.querySelector('input')?.value ?? item.querySelector('.itm-wrap, p')?.textContent ?? '',
      ),
    )

/** In s; each excerpt has a sound of its own. */
async function awaitSound(page: Page, paraId: string): Promise<number> {
  const sound = page.locator(`audio[data-para-id="${paraId}"]`)
  await expect.poll(() => sound.evaluate((audio: HTMLAudioElement) => !audio.paused)).toBe(true)
  return sound.evaluate((audio: HTMLAudioElement) => audio.duration)
}

async function hear(page: Page, paraId: string): Promise<number> {
  await page.locator(`#${paraId} .paragraph-play-buttons`).click()
  return awaitSound(page, paraId)
}

test.each([
  ['desktop', { viewport: { width: 1400, height: 900 } }],
  ['phone', phone],
])(
  'edits are dropped by Cancel and kept by Save, and each place speaks its new text (%s)',
  async (_, profile) => {
    const { page, fetchStoredTexts: readStored } = await openNewCompilation(application, 4, profile)
    const [first = '', second = '', third = '', fourth = ''] = await readTexts(page)
    const sound = await hear(page, 'para_1')
    await awaitSound(page, 'para_2')

    const change = async () => {
      await edit(page)
      await move(page, 'para_1', 'Move down')
      await page.locator('#control-para_3').click()
      await page.locator('.compilation-edit-menu').getByRole('button', { name: 'Delete' }).click()
      await page.locator('.confirm-popup').getByRole('button', { name: 'Delete' }).click()
      await expect.poll(() => readTexts(page)).toEqual([second, first, fourth])
      await addSection(page, '   ')
      await addSection(page, 'Bread')
      await expect.poll(() => readTexts(page)).toEqual(['Bread', second, first, fourth])
    }
    await change()
    await press(page, 'Cancel')
    await expect.poll(() => readTexts(page)).toEqual([first, second, third, fourth])
    expect(await readStored()).toEqual([first, second, third, fourth])

    await change()
    await press(page, 'Save')
    await toolbar(page).waitFor({ state: 'hidden' })
    expect(await readTexts(page)).toEqual(['Bread', second, first, fourth])
    await expect.poll(readStored).toEqual(['Bread', second, first, fourth])
    expect(await hear(page, 'para_3')).toBe(sound)
  },
)

test('whoever leaves edits that are not saved is asked first, whichever way he goes', async () => {
  const { page } = await openNewCompilation(application, 2)
  await edit(page)
  await move(page, 'para_1', 'Move down')
  const [address, texts] = [page.url(), await readTexts(page)]
  const question = page.locator('.confirm-popup')
  const answer = (name: string) => question.getByRole('button', { name }).click()
  const openMenu = () => page.locator('.avatar-control-wrapper button').click()
  /** The page goes forward again before it asks. */
  const goBack = async () => {
    let steps = 0
    const isHere = page.waitForEvent('framenavigated', () => (steps += 1) === 2)
    await page.evaluate(() => history.back())
    await isHere
  }
  const waysOut = [
    () => page.getByRole('button', { name: 'extracts' }).click(),
    () => page.locator('.selection-link').first().click(),
    () => page.getByRole('link', { name: 'The Tall Chair' }).first().press('Enter'),
    () => openMenu().then(() => page.getByText('Advanced search').click()),
    () => openMenu().then(() => page.getByText('Sign out').click()),
    () => page.evaluate(() => (location.hash = '#/library/')),
    goBack,
  ]
  for (const leave of waysOut) {
    await leave()
    await question.waitFor()
    await answer('Cancel')
    await question.waitFor({ state: 'hidden' })
    expect([page.url(), await readTexts(page)]).toEqual([address, texts])
  }
  const asked = page.waitForEvent('dialog').then((dialog) => dialog.dismiss())
  await Promise.all([asked, page.evaluate(() => location.reload())])

  await goBack()
  await goBack()
  await answer('Ok')
  await page.locator('.library-item').first().waitFor()
  expect(await toolbar(page).isVisible()).toBe(false)
})

test('what another device adds meanwhile stands in the saved text', async () => {
  const {
    page,
    id,
    sendRequest: ask,
    fetchStoredTexts: readStored,
  } = await openNewCompilation(application, 2)
  const [first = '', second = ''] = await readTexts(page)
  await edit(page)
  await move(page, 'para_1', 'Move down')
  const content = '<span class="itm-wrap">From elsewhere</span>'
  await ask('appendSelection', {
    compilationId: id,
    selection: { content, wordsCount: 2, location: '1.0.5' },
  })
  await press(page, 'Save')
  await toolbar(page).waitFor({ state: 'hidden' })
  const isJoined = (texts: string[]): boolean => texts[0] === second && texts.includes('From elsewhere')
  await expect.poll(readStored).toSatisfy(isJoined)
  await expect.poll(() => readTexts(page)).toEqual(expect.arrayContaining([second, first]))
  await page.reload()
  await expect.poll(() => readTexts(page)).toEqual(await readStored())
})

test('a refused Save keeps toolbar and edits, and the next one adds the section once, named as typed', async () => {
  application.expectErrors('Nobody could persistCompilation', 'Nobody keeps the favourites')
  const { page, fetchStoredTexts: readStored } = await openNewCompilation(application, 2)
  const address = page.url()
  // Inside of a frame the server answers for the documents.
  await page.route('**/frame.html', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<iframe src="${address}" style="width:100%;height:600px">`,
    }),
  )
  await page.goto(`${application.url}frame.html`)
  const frame = page.frameLocator('iframe')
  await edit(frame)
  const name = '<b>Bread</b>'
  await addSection(frame, name)
  const refusal = { json: { message: 'Not now.' } }
  await page.route('**/persistCompilation*', (route) => route.fulfill(refusal), { times: 1 })
  await press(frame, 'Save')
  await frame.getByText('Something went wrong with Compilation').waitFor()
  expect((await readTexts(frame))[0]).toBe(name)
  expect(await readStored()).toHaveLength(2)

  await press(frame, 'Save')
  await toolbar(frame).waitFor({ state: 'hidden' })
  await expect.poll(readStored).toHaveLength(3)
  await expect.poll(() => frame.locator('.current-para-title').innerText()).toBe(name)
})

test('edit mode and a typed name outlast the way to the end of a long text and back', async () => {
  const { page } = await openNewCompilation(application, 200)
  await edit(page)
  await addSection(page, 'Bread')
  const title = page.locator('.section-view input')
  await title.fill('Dough')
  await title.press('Tab')
  await page.evaluate(() => scrollTo(0, document.documentElement.scrollHeight))
  await page.locator('.control-para_201').waitFor()
  await page.mouse.wheel(0, -1_000_000)
  await expect.poll(() => title.inputValue()).toBe('Dough')
  expect(await toolbar(page).isVisible()).toBe(true)
})

test('a long text is printed to its last excerpt', async () => {
  const { page } = await openNewCompilation(application, 50)
  // Of all that stands on paper, only links can be found in the file as they are.
  await page.locator('#para_50 .itm-wrap').evaluate((text) => {
    text.innerHTML = '<a href="https://end.test/">The end</a>'
  })
  const paper = await page.pdf({ format: 'A4' })
  expect(paper.toString('latin1').includes('https://end.test/')).toBe(true)
})
