import type { VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'
import { requestOrThrow } from '@/data/requestOrThrow'
import type { RestOptions } from '@/data/RestClient'
import { createRecordStore } from '@/editor/records/createRecordStore'
import { bookStoreKeys } from '@/editor/records/recordStoreKeys'
import type { RecordSource } from '@/editor/records/RecordSource'
import { GENERATION_TIMEOUT, type FaqEntry } from '@/library/profiles/createProfileRequests'

/** The texts about a book, as the server stores them. */
export interface BookSeo {
  /** The id of these texts, not of the book. */
  _id: string
  /** The id of the book. URLs and the rows of the list use it instead of `_id`. */
  publicationId: string
  name: string
  author?: string
  /** HTML. */
  briefIntroduction?: string
  /** HTML. */
  aboutAuthor?: string
  FAQ?: FaqEntry[]
  createdAt?: number | string
  modifiedAt?: number | string
  meta?: { slug?: string; accessStatus?: VisibilityStatus }
}

export interface BookRow {
  /** The id of the book. */
  _id: string
  name: string
  author?: string
  bookSeo?: BookSeo
}

async function requestBookTexts<Data>(
  method: string,
  action: string,
  data: unknown,
  options?: RestOptions,
): Promise<Data> {
  return (await requestOrThrow<Data>(method, 'BooksSeo', action, data, options)).data
}

const generateTexts = <Data>(action: string, bookId: string, data: object = {}): Promise<Data> =>
  requestBookTexts('post', action, { bookId, ...data }, { timeout: GENERATION_TIMEOUT })

const emptyFields = { aboutAuthor: '', briefIntroduction: '', FAQ: [] }
const saveBookSeo = (record: Partial<BookSeo>): Promise<BookSeo> =>
  requestBookTexts('post', 'saveBook', record)

const bookSource: RecordSource<BookSeo, BookRow> = {
  type: 'book',
  payloadField: 'bookSeo',
  sortingDirection: 'asc',
  getId: ({ publicationId }) => publicationId,
  getRecordOfRow: (row) => row?.bookSeo,
  replaceRecordOfRow: (row, record) => ({ ...row, bookSeo: record as BookSeo | undefined }),
  emptyFields,
  waitsForSave: true,

  async search(parameters) {
    const found = await requestBookTexts<{ totalBooks?: number; books?: BookRow[] } | null>(
      'get',
      'search',
      parameters,
    )
    return { total: found?.totalBooks ?? 0, rows: found?.books ?? [] }
  },
  load: async (id) => (await requestBookTexts<BookSeo | null>('get', 'getBookById', { id })) ?? {},
  save: saveBookSeo,
  clear: (record) => saveBookSeo({ ...record, ...emptyFields }),
  createReport: (filters) =>
    requestBookTexts('post', 'gatherBooksReport', { filters }, { timeout: GENERATION_TIMEOUT }),
  generateAll: ({ id }) => generateTexts('generateAllAIFields', id),
  generateField: ({ id }, field) => generateTexts('generateFieldByAI', id, { field }),
  generateQuestion: ({ id }, faq, questionIndex) =>
    generateTexts('generateFAQFieldByAI', id, { faq, questionIndex }),
}

/** The texts about books, for the pages on which administrators edit them. */
export const ManageBooksStore = createRecordStore(bookStoreKeys, bookSource)

declare module '@/core/store' {
  interface LateStoreModules {
    ManageBooksStore: typeof ManageBooksStore
  }
}
