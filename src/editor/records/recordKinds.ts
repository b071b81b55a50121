import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { StoreModule } from '@/core/store'
import type { RecordKeys } from '@/editor/records/createRecordStore'
import { ManageAuthorsStore } from '@/editor/records/ManageAuthorsStore'
import { ManageBooksStore } from '@/editor/records/ManageBooksStore'
import { ManageGenresStore } from '@/editor/records/ManageGenresStore'
import { authorKeys, bookKeys, genreKeys } from '@/editor/records/recordKeys'
import type { TableColumn } from '@/editor/records/table/TableColumn'
import type { AnyRecord } from '@/editor/records/useRecordDesk'

type Field = keyof AnyRecord

export interface ListColumn extends TableColumn {
  /** How a row shows its field. */
  shows: 'title' | 'text' | 'markup' | 'words' | 'questions' | 'actions'
  field?: Field
}

/** What the lists and edit pages of authors, genres and books do not have in common. */
export interface RecordKind {
  kind: 'author' | 'genre' | 'book'
  keys: RecordKeys
  store: StoreModule
  listing: {
    title: string
    searchId: string
    placeholder: string
    reportName: string
    columns: ListColumn[]
    /** Publications that readers see, or those that they do not. */
    hasStatus: boolean
    filterLanguage?: string
  }
  /** Where the list leads, with the id under this name. */
  editRoute: string
  idParameter: string
  listRoute: string
  /** Long texts, a section each. */
  texts: { field: Field; title: string }[]
  /** Of the page that readers see, before the record's own address. */
  publicPath: string
  /** Books have pictures and lists of their own. */
  isProfile: boolean
}

const actions: ListColumn = { label: 'Actions', minWidth: 154, share: 1, shows: 'actions' }
const questions: ListColumn = { label: 'F.A.Q.', minWidth: 100, share: 1, shows: 'questions' }
const description: ListColumn = {
  label: 'Description',
  sortKey: 'shortDescription',
  minWidth: 200,
  share: 3,
  shows: 'markup',
  field: 'shortDescription',
}
const words = (label: string, field: Field): ListColumn => ({
  label,
  minWidth: 100,
  share: 1,
  shows: 'words',
  field,
})
const title = (label: string, minWidth = 140): ListColumn => ({
  label,
  sortKey: 'name',
  minWidth,
  share: 2,
  shows: 'title',
})

export const authorKind: RecordKind = {
  kind: 'author',
  keys: authorKeys,
  store: ManageAuthorsStore,
  listing: {
    title: 'Authors',
    searchId: 'manageAuthorsSearchField',
    placeholder: 'Find by authors...',
    reportName: 'authorsReport.csv',
    columns: [
      title('Author', 200),
      { label: 'Lifespan', minWidth: 100, share: 1, shows: 'text', field: 'lifePeriod' },
      description,
      words('BIO', 'BIO'),
      questions,
      actions,
    ],
    hasStatus: true,
    filterLanguage: 'en',
  },
  editRoute: RouteNames.MANAGE_AUTHOR,
  idParameter: 'authorId',
  listRoute: RouteNames.MANAGE_AUTHORS,
  texts: [{ field: 'BIO', title: 'Biography' }],
  publicPath: 'author',
  isProfile: true,
}

export const genreKind: RecordKind = {
  kind: 'genre',
  keys: genreKeys,
  store: ManageGenresStore,
  listing: {
    title: 'Genres',
    searchId: 'manageGenresSearchField',
    placeholder: 'Find by genres...',
    reportName: 'genresReport.csv',
    columns: [title('Genre', 200), description, questions, actions],
    hasStatus: false,
  },
  editRoute: RouteNames.MANAGE_GENRE,
  idParameter: 'genreId',
  listRoute: RouteNames.MANAGE_GENRES,
  texts: [],
  publicPath: 'genre',
  isProfile: true,
}

export const bookKind: RecordKind = {
  kind: 'book',
  keys: bookKeys,
  store: ManageBooksStore,
  listing: {
    title: 'Books SEO',
    searchId: 'manageBooksSearchField',
    placeholder: 'Filter by book title or author...',
    reportName: 'books_seo_report.csv',
    columns: [
      title('Book'),
      { label: 'Author', sortKey: 'author', minWidth: 120, share: 2, shows: 'text', field: 'author' },
      words('Brief introduction', 'briefIntroduction'),
      words('About Author', 'aboutAuthor'),
      questions,
      actions,
    ],
    hasStatus: true,
  },
  editRoute: RouteNames.MANAGE_BOOK,
  idParameter: 'bookId',
  listRoute: RouteNames.MANAGE_BOOKS,
  texts: [
    { field: 'aboutAuthor', title: 'About author' },
    { field: 'briefIntroduction', title: 'Brief introduction' },
  ],
  publicPath: '',
  isProfile: false,
}
