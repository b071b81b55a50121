import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import { phone } from './support/phone'
import { useApplication } from './support/useApplication'

interface VocabularyQuestion {
  question: string
  answer: string
}

const application = useApplication()
const invitation = 'Take the placement test to discover your reading level.'

const vocabulary = JSON.parse(readFileSync('sample/library/vocabulary.json', 'utf8')) as VocabularyQuestion[]
const answers = new Map(
  vocabulary.map(({ question, answer }) => [question.replaceAll(/<\/?b>/g, ''), answer]),
)

const callServer = (page: Page, action: string, data: object = {}) =>
  page.request.post(`${application.url}server/test/${action}`, { data })

/** Reads no question before it takes an answer, and presses twice: the second press confirms the choice at once. */
async function answer(page: Page, isRight: boolean): Promise<void> {
  await page.locator('.answer[aria-disabled=false]').first().waitFor()
  const question = await page.locator('.question-text').innerText()
  const texts = await page.locator('.answer span:last-child').allInnerTexts()
  const index = texts.findIndex((text) => (text === answers.get(question)) === isRight)
  await page.locator('.answer').nth(index).dblclick()
}

test('the test finds a reader’s level, and the library has books of just that level', async () => {
  const page = await application.newPage(phone)
  await callServer(page, 'startNewBackEnd')
  await callServer(page, 'signInSampleUser')
  await callServer(page, 'signIn', { id: 'sample-newcomer', providers: ['assessment'] })
  await page.addInitScript(() => localStorage.setItem('popupClosed', 'true'))
  const returnURI = encodeURIComponent(application.url)
  await page.goto(`${application.url}server/rest/oauth?provider=assessment&returnURI=${returnURI}`)
  await page.getByText(invitation).click()

  const start = page.getByRole('button', { name: 'Start online test' })
  await start.waitFor()
  await page.context().setOffline(true)
  await page.getByText('You are offline!').waitFor()
  await start.click()
  await page.getByText('Oops! No Internet connection').waitFor()
  await page.context().setOffline(false)
  await page.getByText('Internet connection was restored.').waitFor()
  await page.route('**/getBncTestsByLevel*', (route) => route.fulfill({ json: [] }), { times: 1 })
  await start.click()
  await page.getByText('No questions found!').waitFor()
  await start.click()
  for (let level = 1; level <= 6; level++) {
    await page.getByText(`Now challenging: Level ${level} of 12`).waitFor()
    for (const mark of level < 6 ? '++++++++' : '+++++++---') await answer(page, mark === '+')
  }
  await page.getByText('a reading level of 6').waitFor()
  await page.getByText('most important 6700 words').waitFor()
  const suggested = page.locator('.suggested-wrapper')
  const books = [
    'A Bench with a View',
    'A Handful of Sand',
    'The Clockmaker’s Holiday',
    'Two Letters, One Stamp',
  ]
  for (const book of books) await suggested.getByText(book).first().waitFor()

  await page.goto(`${application.url}#/library/`)
  for (const book of books) await page.getByText(book).first().waitFor({ state: 'attached' })
  expect(await page.getByText(invitation).count()).toBe(0)
})

test('who comes for the test does not wait for the library', async () => {
  const page = await application.newPage(phone)
  await page.route('**/studyGuidesView*', () => undefined)
  const giveUp = vi.fn()
  page.on('requestfailed', (request) => request.url().includes('studyGuidesView') && giveUp())
  await page.goto(`${application.url}#/assessment/`)
  await page.getByRole('button', { name: 'Start online test' }).waitFor()
  expect(giveUp).not.toHaveBeenCalled()
})
