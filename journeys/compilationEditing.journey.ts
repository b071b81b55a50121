import type { FrameLocator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { desktop } from './support/desktop'
import { openNewCompilation } from './support/openNewCompilation'
import { phone } from './support/phone'
import { useApplication } from './support/useApplication'

const application = useApplication()

type PageOrFrame = Page | FrameLocator

const getToolbar = (page: PageOrFrame) => page.locator('.compilation-edit-toolbar')
const clickInToolbar = (page: PageOrFrame, name: string) =>
  getToolbar(page).getByRole('button', { name }).click()
const startEditing = (page: PageOrFrame) =>
  page.locator('.meta-info').getByRole('button', { name: 'Edit' }).click()
const moveItem = (page: Page, paraId: string, buttonName: 'Move up' | 'Move down') =>
  page.locator(`.control-${paraId}`).getByRole('button', { name: buttonName }).click()

async function addSection(page: PageOrFrame, title: string): Promise<void> {
  await clickInToolbar(page, 'Add section')
  const popup = page.locator('.create-section-popup')
  await popup.locator('input').fill(title)
  await popup.getByRole('button', { name: 'Save' }).click()
  await popup.waitFor({ state: 'hidden' })
}

/** Returns the texts of the rendered items. During editing, the title of a section is in an input field. */
const readItemTexts = (page: PageOrFrame): Promise<string[]> =>
  page
    .locator('.item')
    .evaluateAll((items) =>
      items.map(
        (item) => item.querySelector('input')?.value ?? item.querySelector('.itm-wrap, p')?.textContent ?? '',
      ),
    )

/** Waits until the audio of a paragraph plays. Returns its duration, by which the test recognises the excerpt. */
async function waitForAudio(page: Page, paraId: string): Promise<number> {
  const audioElement = page.locator(`audio[data-para-id="${paraId}"]`)
  await expect.poll(() => audioElement.evaluate((audio: HTMLAudioElement) => !audio.paused)).toBe(true)
  return audioElement.evaluate((audio: HTMLAudioElement) => audio.duration)
}

async function playParagraph(page: Page, paraId: string): Promise<number> {
  await page.locator(`#${paraId} .paragraph-play-buttons`).click()
  return waitForAudio(page, paraId)
}

test.each([
  ['desktop', desktop],
  ['phone', phone],
])(
  '"Cancel" undoes the changes to a compilation, and "Save" keeps them, with the right narration for each excerpt (%s)',
  async (_device, profile) => {
    const { page, fetchStoredTexts } = await openNewCompilation(application, 4, profile)
    const [first = '', second = '', third = '', fourth = ''] = await readItemTexts(page)
    const firstDuration = await playParagraph(page, 'para_1')
    await waitForAudio(page, 'para_2')

    const changeItems = async () => {
      await startEditing(page)
      await moveItem(page, 'para_1', 'Move down')
      await page.locator('#control-para_3').click()
      await page.locator('.compilation-edit-menu').getByRole('button', { name: 'Delete' }).click()
      await page.locator('.confirm-popup').getByRole('button', { name: 'Delete' }).click()
      await expect.poll(() => readItemTexts(page)).toEqual([second, first, fourth])
      await addSection(page, '   ')
      await addSection(page, 'Bread')
      await expect.poll(() => readItemTexts(page)).toEqual(['Bread', second, first, fourth])
    }
    await changeItems()
    await clickInToolbar(page, 'Cancel')
    await expect.poll(() => readItemTexts(page)).toEqual([first, second, third, fourth])
    expect(await fetchStoredTexts()).toEqual([first, second, third, fourth])

    await changeItems()
    await clickInToolbar(page, 'Save')
    await getToolbar(page).waitFor({ state: 'hidden' })
    expect(await readItemTexts(page)).toEqual(['Bread', second, first, fourth])
    await expect.poll(fetchStoredTexts).toEqual(['Bread', second, first, fourth])
    expect(await playParagraph(page, 'para_3')).toBe(firstDuration)
  },
)

test('the application asks before any navigation that discards unsaved changes to a compilation', async () => {
  const { page } = await openNewCompilation(application, 2)
  await startEditing(page)
  await moveItem(page, 'para_1', 'Move down')
  const url = page.url()
  const texts = await readItemTexts(page)
  const question = page.locator('.confirm-popup')
  const clickAnswer = (name: string) => question.getByRole('button', { name }).click()
  const openMenu = () => page.locator('.avatar-control-wrapper button').click()
  /** Goes back. The application goes forward again before it asks, so this waits for two navigations. */
  const goBack = async () => {
    let navigationCount = 0
    const secondNavigation = page.waitForEvent('framenavigated', () => {
      navigationCount += 1
      return navigationCount === 2
    })
    await page.evaluate(() => history.back())
    await secondNavigation
  }
  const navigations = [
    () => page.getByRole('button', { name: 'extracts' }).click(),
    () => page.locator('.selection-link').first().click(),
    () => page.getByRole('link', { name: 'The Tall Chair' }).first().press('Enter'),
    async () => {
      await openMenu()
      await page.getByText('Advanced search').click()
    },
    async () => {
      await openMenu()
      await page.getByText('Sign out').click()
    },
    () => page.evaluate(() => (location.hash = '#/library/')),
    goBack,
  ]
  for (const navigate of navigations) {
    await navigate()
    await question.waitFor()
    await clickAnswer('Cancel')
    await question.waitFor({ state: 'hidden' })
    expect(page.url()).toBe(url)
    expect(await readItemTexts(page)).toEqual(texts)
  }
  // For a reload, the browser asks instead of the application.
  const dismissDialog = page.waitForEvent('dialog').then((dialog) => dialog.dismiss())
  await Promise.all([dismissDialog, page.evaluate(() => location.reload())])

  await goBack()
  await goBack()
  await clickAnswer('Ok')
  await page.locator('.library-item').first().waitFor()
  expect(await getToolbar(page).isVisible()).toBe(false)
})

test('saving a compilation keeps an excerpt that another device has added in the meantime', async () => {
  const { page, id, sendRequest, fetchStoredTexts } = await openNewCompilation(application, 2)
  const [first = '', second = ''] = await readItemTexts(page)
  await startEditing(page)
  await moveItem(page, 'para_1', 'Move down')
  const content = '<span class="itm-wrap">From elsewhere</span>'
  await sendRequest('appendSelection', {
    compilationId: id,
    selection: { content, wordsCount: 2, location: '1.0.5' },
  })
  await clickInToolbar(page, 'Save')
  await getToolbar(page).waitFor({ state: 'hidden' })
  const isMerged = (texts: string[]): boolean => texts[0] === second && texts.includes('From elsewhere')
  await expect.poll(fetchStoredTexts).toSatisfy(isMerged)
  await expect.poll(() => readItemTexts(page)).toEqual(expect.arrayContaining([second, first]))
  await page.reload()
  await expect.poll(() => readItemTexts(page)).toEqual(await fetchStoredTexts())
})

test('if the server refuses to save a compilation, its changes stay and can be saved again', async () => {
  application.expectErrors('The request persistCompilation has failed', 'Init Favourite Publications failed')
  const { page, fetchStoredTexts } = await openNewCompilation(application, 2)
  const url = page.url()
  // In a frame, the application saves compilations on the server instead of in the documents on the device.
  await page.route('**/frame.html', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<iframe src="${url}" style="width:100%;height:600px">`,
    }),
  )
  await page.goto(`${application.url}frame.html`)
  const frame = page.frameLocator('iframe')
  await startEditing(frame)
  const title = '<b>Bread</b>'
  await addSection(frame, title)
  const refusal = { json: { message: 'Not now.' } }
  await page.route('**/persistCompilation*', (route) => route.fulfill(refusal), { times: 1 })
  await clickInToolbar(frame, 'Save')
  await frame.getByText('Something went wrong with Compilation').waitFor()
  expect((await readItemTexts(frame))[0]).toBe(title)
  expect(await fetchStoredTexts()).toHaveLength(2)

  await clickInToolbar(frame, 'Save')
  await getToolbar(frame).waitFor({ state: 'hidden' })
  await expect.poll(fetchStoredTexts).toHaveLength(3)
  await expect.poll(() => frame.locator('.current-para-title').innerText()).toBe(title)
})

test('scrolling to the end of a long compilation and back keeps the editing mode and a changed title', async () => {
  const { page } = await openNewCompilation(application, 200)
  await startEditing(page)
  await addSection(page, 'Bread')
  const title = page.locator('.section-view input')
  await title.fill('Dough')
  await title.press('Tab')
  await page.evaluate(() => scrollTo(0, document.documentElement.scrollHeight))
  await page.locator('.control-para_201').waitFor()
  await page.mouse.wheel(0, -1_000_000)
  await expect.poll(() => title.inputValue()).toBe('Dough')
  expect(await getToolbar(page).isVisible()).toBe(true)
})

test('a long compilation is printed completely', async () => {
  const { page } = await openNewCompilation(application, 50)
  // In the PDF file, the text is compressed, but the URLs of links are not.
  await page.locator('#para_50 .itm-wrap').evaluate((text) => {
    text.innerHTML = '<a href="https://end.test/">The end</a>'
  })
  const file = await page.pdf({ format: 'A4' })
  expect(file.toString('latin1').includes('https://end.test/')).toBe(true)
})
