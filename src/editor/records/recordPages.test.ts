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
const network = reactive({ isOnline: true })

/** Markup that would run a script if it were not sanitized. */
const maliciousMarkup = '<img src=x onerror="document.title = \'run\'">Hello'
const author = { _id: 'a', name: 'Ada', slug: 'ada', shortDescription: maliciousMarkup, BIO: 'One.\nTwo.' }
const book = { _id: 'seo-b', publicationId: 'b', name: 'Sorrel', aboutAuthor: 'One.\nTwo.', FAQ: [] }

type RequestData = Record<string, unknown>

/** Sets the responses of the server, by action. */
function setResponses(responses: Record<string, (data: RequestData) => unknown>): void {
  request.mockImplementation(async (_method, _controller, action, data) =>
    createResponseForTest(await responses[String(action)]?.(data as RequestData)),
  )
}
const getRequestsTo = (action: string) =>
  request.mock.calls.filter((call) => call[2] === action).map((call) => call[3] as RequestData)

const createStore = (): RootStore =>
  createStoreForTest({
    ContextStore: {
      getters: {
        isOnline: () => network.isOnline,
        getRetryRound: () => Number(network.isOnline),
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

const openPage = (component: object) =>
  mountForTest(component, { store: createStore(), paths: { 'manageAuthors-authorId': '/author/:authorId?' } })

const findButton = (name: string) => page.getByRole('button', { name, exact: true })
const isDisabled = (name: string): boolean =>
  findButton(name).first().element().getAttribute('aria-disabled') === 'true'

beforeEach(async () => {
  await page.viewport(1400, 900)
  request.mockReset()
  saveFile.mockReset()
  openSystemExceptionToaster.mockClear()
  network.isOnline = true
})

test('scrolling to the end of the list loads more rows, also after a failed request', async () => {
  const rows = Array.from({ length: 40 }, (_, index) => ({ ...author, _id: `a${index}` }))
  let hasFailed = false
  setResponses({
    searchWithFilters({ page: pageNumber }) {
      if (pageNumber === 1 && !hasFailed) {
        hasFailed = true
        throw new Error('offline')
      }
      const start = Number(pageNumber) * 20
      return { totalAuthors: 40, authors: rows.slice(start, start + 20) }
    },
  })
  const { element } = await openPage(ManageAuthorsPage)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const countRows = () => element.querySelectorAll('.table-row').length - 1
  const table = element.querySelector('.sorted-table')!
  const getRequestedPages = () => getRequestsTo('searchWithFilters').map(({ page: pageNumber }) => pageNumber)
  const scrollToEnd = async () => {
    table.dispatchEvent(new Event('scroll'))
    await vi.advanceTimersByTimeAsync(500)
  }
  await expect.poll(countRows).toBe(20)
  expect(element.querySelector('[onerror]')).toBeNull()
  table.scrollTop = table.scrollHeight
  await scrollToEnd()
  expect(getRequestedPages()).toEqual([0, 1])
  await scrollToEnd()
  await expect.poll(countRows).toBe(40)
  table.scrollTop = table.scrollHeight
  await scrollToEnd()
  await scrollToEnd()
  expect(getRequestedPages()).toEqual([0, 1, 1, 2])
  expect(countRows()).toBe(40)
})

test('a list that was opened offline is loaded when the device is online again', async () => {
  network.isOnline = false
  setResponses({ searchWithFilters: () => Promise.reject(new Error('offline')) })
  const { element } = await openPage(ManageAuthorsPage)
  await expect.poll(() => openSystemExceptionToaster.mock.calls.length).toBe(1)
  await expect.poll(() => element.querySelector('.actions-disabled')).toBeNull()
  setResponses({ searchWithFilters: () => ({ totalAuthors: 1, authors: [author] }) })
  network.isOnline = true
  await expect.element(page.getByText('Ada')).toBeVisible()
})

test('the list loads more rows until they fill the window', async () => {
  await page.viewport(1400, 3000)
  setResponses({
    searchWithFilters: ({ page: pageNumber }) => ({
      totalAuthors: 100,
      authors: Array.from({ length: 20 }, (_, index) => ({ ...author, _id: `${pageNumber}-${index}` })),
    }),
  })
  const { element } = await openPage(ManageAuthorsPage)
  const getEndOfList = () => element.querySelector('.table-row:last-child')?.getBoundingClientRect().bottom
  await expect.poll(getEndOfList).toBeGreaterThan(3000)
})

test('two clicks on "Export to CSV" request only one report, with the filters of the list', async () => {
  const report = Promise.withResolvers<string>()
  setResponses({
    searchWithFilters: () => ({ totalAuthors: 0, authors: [] }),
    gatherAuthorsReport: () => report.promise,
  })
  await openPage(ManageAuthorsPage)
  await page.getByText('Public').click()
  await page.getByText('Unpublished').click()
  await userEvent.fill(page.getByRole('textbox', { name: 'Find by authors...' }), ' x ')
  await findButton('Export to CSV').click()
  await findButton('Export to CSV').click()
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
  expect(getRequestsTo('gatherAuthorsReport')).toEqual([{ filters }])
})

test('the buttons of an edit page are disabled until the record is loaded', async () => {
  setResponses({ profile: () => ({ message: 'Only administrators can do this.' }) })
  const { element } = await openPage(ManageAuthorPage)
  await expect.poll(() => openSystemExceptionToaster.mock.calls.length).toBe(1)
  const editButtons = [
    'Clear',
    'Regenerate',
    'Save',
    'Regenerate with AI',
    'Add question',
    'Remove',
    'Upload',
  ]
  await expect.poll(() => editButtons.filter((name) => !isDisabled(name))).toEqual([])
  expect(element.querySelectorAll('[inert] .ql-editor')).toHaveLength(2)

  setResponses({ profile: () => author, searchFilteredBooks: () => ({}) })
  network.isOnline = false
  await expect.element(findButton('Save')).toBeVisible()
  network.isOnline = true
  await expect.poll(() => editButtons.filter(isDisabled)).toEqual([])
  expect(element.querySelector('.ql-editor')?.textContent).toBe('Hello')
  expect(element.querySelector('[onerror]')).toBeNull()
  expect([...element.querySelectorAll('.ql-editor p')].slice(-2).map((line) => line.textContent)).toEqual([
    'One.',
    'Two.',
  ])
})

test('the browser warns before it leaves the page of an author with unsaved texts, also if they were entered during a save', async () => {
  setResponses({ profile: () => author, searchFilteredBooks: () => ({}) })
  const { element } = await openPage(ManageAuthorPage)
  await expect.poll(() => element.querySelector('.ql-editor')?.textContent).toBe('Hello')
  await expect.poll(() => isDisabled('Save')).toBe(false)
  expect(wouldReloadLoseText()).toBe(false)
  const editor = Quill.find(element.querySelector('.ql-container')!) as Quill
  editor.insertText(0, 'x', 'user')
  expect(wouldReloadLoseText()).toBe(true)
  const saving = Promise.withResolvers<void>()
  setResponses({ saveAuthor: (record) => saving.promise.then(() => record) })
  await findButton('Save').click()
  editor.insertText(0, 'y', 'user')
  saving.resolve()
  await expect.poll(() => isDisabled('Save')).toBe(false)
  expect(wouldReloadLoseText()).toBe(true)
  await findButton('Save').click()
  await expect.poll(wouldReloadLoseText).toBe(false)
})

test('saving a text keeps the other texts that another administrator has saved in the meantime', async () => {
  let stored: object = { ...author, shortDescription: 'Hello', image: 'old.png' }
  setResponses({
    profile: () => structuredClone(stored),
    searchFilteredBooks: () => ({}),
    saveAuthor: (record) => (stored = structuredClone(record)),
  })
  const { element } = await openPage(ManageAuthorPage)
  await expect.poll(() => element.querySelector('.ql-editor')?.textContent).toBe('Hello')
  await expect.poll(() => isDisabled('Save')).toBe(false)
  const editor = Quill.find(element.querySelector('.ql-container')!) as Quill
  editor.insertText(0, 'My ', 'user')
  stored = { ...author, shortDescription: 'Theirs', BIO: 'Their biography.', image: 'new.png' }
  await findButton('Save').click()
  await expect.poll(() => getRequestsTo('saveAuthor')).toHaveLength(1)
  expect(stored).toMatchObject({
    shortDescription: '<p>My Hello</p>',
    BIO: '<p>Their biography.</p>',
    image: 'new.png',
  })
  await expect.element(page.getByText('Their biography.')).toBeVisible()
  await expect.poll(wouldReloadLoseText).toBe(false)
})

test('"Save" is enabled while the texts of a book differ from the saved ones, also after the server has refused them', async () => {
  setResponses({ getBookById: () => book, saveBook: () => ({ message: 'No.' }) })
  const { element } = await openPage(ManageBookPage)
  const editor = Quill.find(element.querySelector('.ql-container')!) as Quill
  await expect.poll(() => editor.getText()).toBe('One.\nTwo.\n')
  await expect.poll(() => isDisabled('Clear')).toBe(false)
  expect(isDisabled('Save')).toBe(true)
  editor.insertText(0, 'x', 'user')
  await expect.poll(() => isDisabled('Save')).toBe(false)
  editor.deleteText(0, 1, 'user')
  await expect.poll(() => isDisabled('Save')).toBe(true)
  editor.insertText(0, 'x', 'user')
  await findButton('Save').click()
  await expect.poll(() => openSystemExceptionToaster.mock.calls.length).toBe(1)
  await expect.poll(() => isDisabled('Save')).toBe(false)

  setResponses({ saveBook: (record) => record })
  await findButton('Save').click()
  await expect.poll(() => isDisabled('Clear')).toBe(false)
  expect(isDisabled('Save')).toBe(true)
  expect(getRequestsTo('saveBook').at(-1)).toMatchObject({
    _id: 'seo-b',
    aboutAuthor: '<p>xOne.</p><p>Two.</p>',
  })
})
