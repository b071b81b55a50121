import type { BookMeta, CompilationMeta } from '@/library/records/PublicationMeta'

interface HeaderFields {
  direction: 'ltr' | 'rtl'
  /** The length of the description. 0 hides it. */
  showDescription: number
}

/** The data for the header of a book. */
export type BookMetaView = HeaderFields &
  Pick<
    BookMeta,
    | 'id'
    | 'type'
    | 'name'
    | 'author'
    | 'authorList'
    | 'category'
    | 'language'
    | 'level'
    | 'genres'
    | 'description'
    | 'audio'
    | 'readingTime'
    | 'difficulty'
    | 'mediaSize'
  >

/** The data for the header of a compilation. */
export type CompilationMetaView = HeaderFields &
  Pick<
    CompilationMeta,
    | 'id'
    | 'type'
    | 'name'
    | 'author'
    | 'category'
    | 'level'
    | 'description'
    | 'audio'
    | 'readingTime'
    | 'modifiedAt'
    | 'paragraphsNumber'
    | 'coverFileName'
  >

export type PublicationMetaView = BookMetaView | CompilationMetaView
