import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import { phone } from './support/phone'
import { signInWithProvider } from './support/signInWithProvider'
import { startBackEndForPage } from './support/startBackEndForPage'
import { useApplication } from './support/useApplication'

interface VocabularyQuestion {
  question: string
  answer: string
}

const application = useApplication()
/** The text of the button in the library that opens the assessment. */
const invitation = 'Take the placement test to discover your reading level.'

const vocabulary = JSON.parse(readFileSync('sample/library/vocabulary.json', 'utf8')) as VocabularyQuestion[]
const correctAnswers = new Map(
  vocabulary.map(({ question, answer }) => [question.replaceAll(/<\/?b>/g, ''), answer]),
)

/**
 * Waits until the next question accepts answers, then double-clicks a right or wrong answer. The first click selects
 * the answer, and the second one confirms it.
 */
async function answerQuestion(page: Page, isRight: boolean): Promise<void> {
  await page.locator('.answer[aria-disabled=false]').first().waitFor()
  const question = await page.locator('.question-text').innerText()
  const choices = await page.locator('.answer span:last-child').allInnerTexts()
  const index = choices.findIndex((choice) => (choice === correctAnswers.get(question)) === isRight)
  await page.locator('.answer').nth(index).dblclick()
}

test('the assessment finds the reading level of the user, and the library suggests books of that level', async () => {
  const page = await application.newPage(phone)
  const server = await startBackEndForPage(page, application.url)
  await server.call('signInSampleUser')
  await server.call('signIn', { id: 'sample-newcomer', providers: ['assessment'] })
  // Prevents the popup that asks a new user for their role, age and language.
  await page.addInitScript(() => localStorage.setItem('popupClosed', 'true'))
  await signInWithProvider(page, application.url, 'assessment')
  await page.getByText(invitation).click()

  const startButton = page.getByRole('button', { name: 'Start online test' })
  await startButton.waitFor()
  await page.context().setOffline(true)
  await page.getByText('You are offline!').waitFor()
  await startButton.click()
  await page.getByText('Oops! No Internet connection').waitFor()
  await page.context().setOffline(false)
  await page.getByText('Internet connection was restored.').waitFor()
  await page.route('**/getBncTestsByLevel*', (route) => route.fulfill({ json: [] }), { times: 1 })
  await startButton.click()
  await page.getByText('No questions found!').waitFor()
  await startButton.click()
  for (let level = 1; level <= 6; level++) {
    await page.getByText(`Now challenging: Level ${level} of 12`).waitFor()
    // "+" is a right answer, "-" a wrong one. Eight right answers lead to the next level, and three wrong ones end the
    // assessment.
    const answerSigns = level < 6 ? '++++++++' : '+++++++---'
    for (const sign of answerSigns) await answerQuestion(page, sign === '+')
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

test('the assessment opens without waiting for the catalogue', async () => {
  const page = await application.newPage(phone)
  // The request for the catalogue gets no response, so it fails after a timeout.
  await page.route('**/studyGuidesView*', () => undefined)
  const onCatalogueTimeout = vi.fn()
  page.on('requestfailed', (request) => {
    if (request.url().includes('studyGuidesView')) onCatalogueTimeout()
  })
  await page.goto(`${application.url}#/assessment/`)
  await page.getByRole('button', { name: 'Start online test' }).waitFor()
  expect(onCatalogueTimeout).not.toHaveBeenCalled()
})
