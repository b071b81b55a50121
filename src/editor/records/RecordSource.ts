import type { FaqEntry } from '@/library/profiles/createProfileRequests'

/**
 * The texts about an author, a genre or a book, as the server stores them. A record can have more fields than this
 * type. They are sent back unchanged.
 */
export interface StoredRecord {
  _id: string
  name: string
  /** The name of the image file. */
  image?: string
  FAQ?: FaqEntry[]
}

export type SortingDirection = 'asc' | 'desc'

/**
 * The author, genre or book about which a text is generated. For a book, the server needs the id, otherwise the name.
 */
export interface GenerationSubject {
  id: string
  name: string
}

/**
 * How the records of one type are loaded, generated and saved. The functions reject if a request fails or is refused.
 */
export interface RecordSource<Stored extends StoredRecord, Row extends { _id: string }> {
  type: 'author' | 'genre' | 'book'
  /**
   * The property that contains the new record in the payload of `replaceRecord`. Each store module has its own, for
   * example `addAuthorToList({ index, author })`.
   */
  payloadField: 'author' | 'genre' | 'bookSeo'
  sortingDirection: SortingDirection
  /** Returns the id that URLs and the rows of the list use for the record. */
  getId: (record: Partial<Stored>) => string | undefined
  /** Returns the texts of a row. They are undefined for books that have none yet. */
  getRecordOfRow: (row?: Row) => Partial<Stored> | undefined
  replaceRecordOfRow: (row: Row, record?: Partial<Stored>) => Row
  /** The fields that can be generated, with empty values. */
  emptyFields: Partial<Stored>
  /** Whether the buttons of a row stay disabled until its generated texts are saved. */
  waitsForSave?: boolean

  search: (parameters: object) => Promise<{ total: number; rows: Row[] }>
  load: (id: string) => Promise<Partial<Stored>>
  save: (record: Partial<Stored>) => Promise<Partial<Stored>>
  /** Deletes the texts of a record on the server, and returns the record without them. */
  clear: (record: Partial<Stored>) => Promise<Partial<Stored>>
  /** Returns a table of the records as CSV. */
  createReport: (filters: object) => Promise<string>
  generateAll: (subject: GenerationSubject) => Promise<Partial<Stored>>
  generateField: (subject: GenerationSubject, field: string) => Promise<unknown>
  /** Returns the list with a new answer to the question at `index`. If `index` is null, adds a question instead. */
  generateQuestion: (subject: GenerationSubject, faq: FaqEntry[], index: number | null) => Promise<FaqEntry[]>

  /** Only for authors and genres. The images of books are not edited here. */
  images?: {
    folder: 'author-images' | 'genre-images'
    upload: (id: string, file: File) => Promise<string | undefined>
    remove: (id: string) => Promise<unknown>
  }
}
