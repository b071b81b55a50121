import type { VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'
import { requestOrThrow } from '@/data/requestOrThrow'
import type { RestOptions } from '@/data/RestClient'
import { createRecordStore } from '@/editor/records/createRecordStore'
import { bookKeys } from '@/editor/records/recordKeys'
import type { RecordSource } from '@/editor/records/RecordSource'
import { GENERATION_TIMEOUT, type FaqEntry } from '@/library/profiles/createProfileRequests'

/** The texts about a book as the server keeps them; readers get them as another record. */
export interface BookSeo {
  _id: string
  /** Addresses and rows know the texts by the book. */
  publicationId: string
  name: string
  author?: string
  /** Markup, as is the next. */
  briefIntroduction?: string
  aboutAuthor?: string
  FAQ?: FaqEntry[]
  createdAt?: number | string
  modifiedAt?: number | string
  meta?: { slug?: string; accessStatus?: VisibilityStatus }
}

export interface BookRow {
  /** Of the book. */
  _id: string
  name: string
  author?: string
  bookSeo?: BookSeo
}

async function ask<Data>(
  method: string,
  action: string,
  data: unknown,
  ...options: [RestOptions?]
): Promise<Data> {
  return (await requestOrThrow<Data>(method, 'BooksSeo', action, data, ...options)).data
}

const generate = <Data>(action: string, bookId: string, request: object = {}): Promise<Data> =>
  ask('post', action, { bookId, ...request }, { timeout: GENERATION_TIMEOUT })

const cleared = { aboutAuthor: '', briefIntroduction: '', FAQ: [] }
const persist = (record: Partial<BookSeo>): Promise<BookSeo> => ask('post', 'saveBook', record)

const books: RecordSource<BookSeo, BookRow> = {
  kind: 'book',
  field: 'bookSeo',
  sortingDirection: 'asc',
  idOf: ({ publicationId }) => publicationId,
  readRow: (row) => row?.bookSeo,
  writeRow: (row, record) => ({ ...row, bookSeo: record as BookSeo | undefined }),
  cleared,
  waitsForSave: true,

  async search(parameters) {
    const found = await ask<{ totalBooks?: number; books?: BookRow[] } | null>('get', 'search', parameters)
    return { total: found?.totalBooks ?? 0, rows: found?.books ?? [] }
  },
  load: async (id) => (await ask<BookSeo | null>('get', 'getBookById', { id })) ?? {},
  persist,
  clear: (record) => persist({ ...record, ...cleared }),
  createReport: (filters) => ask('post', 'gatherBooksReport', { filters }, { timeout: GENERATION_TIMEOUT }),
  generateAll: ({ id }) => generate('generateAllAIFields', id),
  generateField: ({ id }, field) => generate('generateFieldByAI', id, { field }),
  generateQuestion: ({ id }, faq, questionIndex) =>
    generate('generateFAQFieldByAI', id, { faq, questionIndex }),
}

/** The texts about single books as editors list and change them. */
export const ManageBooksStore = createRecordStore(bookKeys, books)

declare module '@/core/store' {
  interface LateStoreModules {
    ManageBooksStore: typeof ManageBooksStore
  }
}
