import type { FaqEntry } from '@/library/profiles/createProfileRequests'

/**
 * The texts about an author, a genre or a book, as the server stores them. A record can have more fields than this type.
 * They are sent back unchanged.
 */
export interface StoredRecord {
  _id: string
  name: string
  /** The name of the image file. */
  image?: string
  FAQ?: FaqEntry[]
}

export type SortingDirection = 'asc' | 'desc'

/** What a generated text is about. The server needs the name of an author or genre, but the id of a book. */
export interface GenerationSubject {
  id: string
  name: string
}

/** How the records of one type are loaded, generated and saved. The functions reject if a request fails or is refused. */
export interface RecordSource<Stored extends StoredRecord, Row extends { _id: string }> {
  type: 'author' | 'genre' | 'book'
  /** The property that contains the record when a row of the list is replaced. */
  payloadField: 'author' | 'genre' | 'bookSeo'
  sortingDirection: SortingDirection
  /** Returns the id that URLs and the rows of the list use for the record. */
  getId: (record: Partial<Stored>) => string | undefined
  getRecordOfRow: (row?: Row) => Partial<Stored> | undefined
  replaceRecordOfRow: (row: Row, record?: Partial<Stored>) => Row
  /** The fields that can be generated, with empty values. */
  emptyFields: Partial<Stored>
  /** Whether the buttons of a row stay disabled until its generated texts are saved. */
  waitsForSave?: boolean

  search: (parameters: object) => Promise<{ total: number; rows: Row[] }>
  load: (id: string) => Promise<Partial<Stored>>
  save: (record: Partial<Stored>) => Promise<Partial<Stored>>
  clear: (record: Partial<Stored>) => Promise<Partial<Stored>>
  createReport: (filters: object) => Promise<string>
  generateAll: (subject: GenerationSubject) => Promise<Partial<Stored>>
  generateField: (subject: GenerationSubject, field: string) => Promise<unknown>
  /** Returns the list with another answer to the question at `index` or, if it is null, with one more question. */
  generateQuestion: (subject: GenerationSubject, faq: FaqEntry[], index: number | null) => Promise<FaqEntry[]>

  /** Only for authors and genres. The images of books are not edited here. */
  images?: {
    folder: 'author-images' | 'genre-images'
    upload: (id: string, file: File) => Promise<string | undefined>
    remove: (id: string) => Promise<unknown>
  }
}
