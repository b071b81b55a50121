import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import Quill from 'quill'
import { reactive } from 'vue'
import { wouldReloadLoseText } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/store'
import { createResponseForTest } from '@/data/createResponseForTest'
import { RestClient } from '@/data/RestClient'
import ManageAuthorPage from '@/editor/records/pages/ManageAuthorPage.vue'
import ManageAuthorsPage from '@/editor/records/pages/ManageAuthorsPage.vue'
import ManageBookPage from '@/editor/records/pages/ManageBookPage.vue'
import { mountForTest } from '@/layouts/mountForTest'

vi.mock('@/layouts/page/usePageHead', () => ({ usePageHead: () => undefined }))

const saveFile = vi.hoisted(() => vi.fn())
vi.mock('@/platform/saveFile', () => ({ saveFile }))

const request = vi.spyOn(RestClient, 'restRequest')
const openSystemExceptionToaster = vi.fn(async () => undefined)
const world = reactive({ isOnline: true })

const trap = '<img src=x onerror="document.title = \'run\'">Hello'
const author = { _id: 'a', name: 'Ada', slug: 'ada', shortDescription: trap, BIO: 'One.\nTwo.' }
const book = { _id: 'seo-b', publicationId: 'b', name: 'Sorrel', aboutAuthor: 'One.\nTwo.', FAQ: [] }

type Answers = Record<string, (data: Record<string, unknown>) => unknown>

function answer(answers: Answers): void {
  request.mockImplementation(async (_method, _controller, action, data) =>
    createResponseForTest(await answers[String(action)]?.(data as Record<string, unknown>)),
  )
}
const sentTo = (action: string) =>
  request.mock.calls.filter((call) => call[2] === action).map((call) => call[3] as Record<string, unknown>)

const createStore = (): RootStore =>
  createStoreForTest({
    ContextStore: {
      getters: {
        isOnline: () => world.isOnline,
        getServerUrl: () => '/server/',
        getClientReaderUrl: () => 'https://reader.example/',
        getYrnUrl: () => 'https://markup.example',
      },
    },
    ManagePopupStore: {
      actions: {
        openSystemExceptionToaster,
        startLoader: async () => undefined,
        finishLoader: async () => undefined,
      },
    },
  })

const open = (component: object) =>
  mountForTest(component, { store: createStore(), paths: { 'manageAuthors-authorId': '/author/:authorId?' } })

const button = (name: string) => page.getByRole('button', { name, exact: true })
const isDisabled = (name: string): boolean =>
  button(name).first().element().getAttribute('aria-disabled') === 'true'

beforeEach(async () => {
  await page.viewport(1400, 900)
  request.mockReset()
  saveFile.mockReset()
  openSystemExceptionToaster.mockClear()
  world.isOnline = true
})

test('the list grows at its end until all is there, also after a failure', async () => {
  const rows = Array.from({ length: 40 }, (_, index) => ({ ...author, _id: `a${index}` }))
  let hasFailed = false
  answer({
    searchWithFilters({ page: number }) {
      if (number === 1 && !hasFailed) {
        hasFailed = true
        throw new Error('gone')
      }
      const start = Number(number) * 20
      return { totalAuthors: 40, authors: rows.slice(start, start + 20) }
    },
  })
  const { element } = await open(ManageAuthorsPage)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const countRows = () => element.querySelectorAll('.table-row').length - 1
  const table = element.querySelector('.sorted-table')!
  const pages = () => sentTo('searchWithFilters').map((sent) => sent.page)
  const scrollToEnd = async () => {
    table.dispatchEvent(new Event('scroll'))
    await vi.advanceTimersByTimeAsync(500)
  }
  await expect.poll(countRows).toBe(20)
  expect(element.querySelector('[onerror]')).toBeNull()
  table.scrollTop = table.scrollHeight
  await scrollToEnd()
  expect(pages()).toEqual([0, 1])
  await scrollToEnd()
  await expect.poll(countRows).toBe(40)
  table.scrollTop = table.scrollHeight
  await scrollToEnd()
  await scrollToEnd()
  expect(pages()).toEqual([0, 1, 1, 2])
  expect(countRows()).toBe(40)
})

test('a list that was opened without a line comes when the line is back', async () => {
  world.isOnline = false
  answer({ searchWithFilters: () => Promise.reject(new Error('gone')) })
  const { element } = await open(ManageAuthorsPage)
  await expect.poll(() => openSystemExceptionToaster.mock.calls.length).toBe(1)
  await expect.poll(() => element.querySelector('.actions-disabled')).toBeNull()
  answer({ searchWithFilters: () => ({ totalAuthors: 1, authors: [author] }) })
  world.isOnline = true
  await expect.element(page.getByText('Ada')).toBeVisible()
})

test('a screen that has room for more than one page of the list is filled', async () => {
  await page.viewport(1400, 3000)
  answer({
    searchWithFilters: ({ page: number }) => ({
      totalAuthors: 100,
      authors: Array.from({ length: 20 }, (_, index) => ({ ...author, _id: `${number}-${index}` })),
    }),
  })
  const { element } = await open(ManageAuthorsPage)
  const getEnd = () => element.querySelector('.table-row:last-child')?.getBoundingClientRect().bottom
  await expect.poll(getEnd).toBeGreaterThan(3000)
})

test('a report is asked for once, with what the list was filtered by', async () => {
  const report = Promise.withResolvers<string>()
  answer({
    searchWithFilters: () => ({ totalAuthors: 0, authors: [] }),
    gatherAuthorsReport: () => report.promise,
  })
  await open(ManageAuthorsPage)
  await page.getByText('Public').click()
  await page.getByText('Unpublished').click()
  await userEvent.fill(page.getByRole('textbox', { name: 'Find by authors...' }), ' x ')
  await button('Export to CSV').click()
  await button('Export to CSV').click()
  report.resolve('Name\r\n')
  await expect.poll(() => saveFile.mock.calls.length).toBe(1)
  const [[file, name]] = saveFile.mock.calls as [[File, string]]
  expect([await file.text(), name]).toEqual(['Name\r\n', 'authorsReport.csv'])
  const filters = {
    accessStatus: 'NotAvailable',
    filterText: 'x',
    sortingCategory: 'name',
    sortingDirection: 'desc',
  }
  expect(sentTo('gatherAuthorsReport')).toEqual([{ filters }])
})

test('without its record a page writes nothing, until the network is back', async () => {
  answer({ profile: () => ({ message: 'Only administrators can do this.' }) })
  const { element } = await open(ManageAuthorPage)
  await expect.poll(() => openSystemExceptionToaster.mock.calls.length).toBe(1)
  const writing = ['Clear', 'Regenerate', 'Save', 'Regenerate with AI', 'Add question', 'Remove', 'Upload']
  await expect.poll(() => writing.filter((name) => !isDisabled(name))).toEqual([])
  expect(element.querySelectorAll('[inert] .ql-editor')).toHaveLength(2)

  answer({ profile: () => author, searchFilteredBooks: () => ({}) })
  world.isOnline = false
  await expect.element(button('Save')).toBeVisible()
  world.isOnline = true
  await expect.poll(() => writing.filter(isDisabled)).toEqual([])
  expect(element.querySelector('.ql-editor')?.textContent).toBe('Hello')
  expect(element.querySelector('[onerror]')).toBeNull()
  expect([...element.querySelectorAll('.ql-editor p')].slice(-2).map((line) => line.textContent)).toEqual([
    'One.',
    'Two.',
  ])
})

test('what is typed about an author holds up whoever leaves, until it is stored', async () => {
  answer({ profile: () => author, searchFilteredBooks: () => ({}), saveAuthor: (record) => record })
  const { element } = await open(ManageAuthorPage)
  await expect.poll(() => element.querySelector('.ql-editor')?.textContent).toBe('Hello')
  await expect.poll(() => isDisabled('Save')).toBe(false)
  expect(wouldReloadLoseText()).toBe(false)
  const editor = Quill.find(element.querySelector('.ql-container')!) as Quill
  editor.insertText(0, 'x', 'user')
  expect(wouldReloadLoseText()).toBe(true)
  await button('Save').click()
  await expect.poll(wouldReloadLoseText).toBe(false)
})

test('a book can be saved while its texts differ from the stored ones, also after a refusal', async () => {
  answer({ getBookById: () => book, saveBook: () => ({ message: 'No.' }) })
  const { element } = await open(ManageBookPage)
  const editor = Quill.find(element.querySelector('.ql-container')!) as Quill
  await expect.poll(() => editor.getText()).toBe('One.\nTwo.\n')
  await expect.poll(() => isDisabled('Clear')).toBe(false)
  expect(isDisabled('Save')).toBe(true)
  editor.insertText(0, 'x', 'user')
  await expect.poll(() => isDisabled('Save')).toBe(false)
  editor.deleteText(0, 1, 'user')
  await expect.poll(() => isDisabled('Save')).toBe(true)
  editor.insertText(0, 'x', 'user')
  await button('Save').click()
  await expect.poll(() => openSystemExceptionToaster.mock.calls.length).toBe(1)
  await expect.poll(() => isDisabled('Save')).toBe(false)

  answer({ saveBook: (record) => record })
  await button('Save').click()
  await expect.poll(() => isDisabled('Clear')).toBe(false)
  expect(isDisabled('Save')).toBe(true)
  expect(sentTo('saveBook').at(-1)).toMatchObject({ _id: 'seo-b', aboutAuthor: '<p>xOne.</p><p>Two.</p>' })
})
