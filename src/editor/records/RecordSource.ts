import type { FaqEntry } from '@/library/profiles/createProfileRequests'

/** What editors write about an author, a genre or a book. Whatever else the server keeps in it goes back as it came. */
export interface KeptRecord {
  _id: string
  name: string
  image?: string
  FAQ?: FaqEntry[]
}

export type SortingDirection = 'asc' | 'desc'

/** Machines write about an author or a genre by the name, about a book by the id. */
export interface Subject {
  id: string
  name: string
}

/** How the records of one kind are kept. Failures and refusals reach the caller. */
export interface RecordSource<Kept extends KeptRecord, Row extends { _id: string }> {
  kind: 'author' | 'genre' | 'book'
  /** Under which a change of a row carries the record. */
  field: 'author' | 'genre' | 'bookSeo'
  sortingDirection: SortingDirection
  /** The id that addresses and rows know the record by. */
  idOf: (record: Partial<Kept>) => string | undefined
  readRow: (row?: Row) => Partial<Kept> | undefined
  writeRow: (row: Row, record?: Partial<Kept>) => Row
  /** What machines write, emptied. */
  cleared: Partial<Kept>
  /** Whether a row stays busy until its new texts are stored. */
  waitsForSave?: boolean

  search: (parameters: object) => Promise<{ total: number; rows: Row[] }>
  load: (id: string) => Promise<Partial<Kept>>
  persist: (record: Partial<Kept>) => Promise<Partial<Kept>>
  clear: (record: Partial<Kept>) => Promise<Partial<Kept>>
  createReport: (filters: object) => Promise<string>
  generateAll: (subject: Subject) => Promise<Partial<Kept>>
  generateField: (subject: Subject, field: string) => Promise<unknown>
  /** A number asks for another answer to that question, null for one more question. */
  generateQuestion: (subject: Subject, faq: FaqEntry[], index: number | null) => Promise<FaqEntry[]>

  /** Authors and genres alone have pictures here. */
  pictures?: {
    folder: 'author-images' | 'genre-images'
    upload: (id: string, file: File) => Promise<string | undefined>
    remove: (id: string) => Promise<unknown>
  }
}
