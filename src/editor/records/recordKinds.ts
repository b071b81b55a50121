import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { StoreModule } from '@/core/store'
import type { RecordStoreKeys } from '@/editor/records/createRecordStore'
import { ManageAuthorsStore } from '@/editor/records/ManageAuthorsStore'
import { ManageBooksStore } from '@/editor/records/ManageBooksStore'
import { ManageGenresStore } from '@/editor/records/ManageGenresStore'
import { authorStoreKeys, bookStoreKeys, genreStoreKeys } from '@/editor/records/recordStoreKeys'
import type { TableColumn } from '@/editor/records/table/TableColumn'
import type { AnyRecord } from '@/editor/records/useRecordStore'

type Field = keyof AnyRecord

export interface ListColumn extends TableColumn {
  /** What the cells of the column show. */
  content: 'title' | 'text' | 'markup' | 'wordCount' | 'questionCount' | 'actions'
  field?: Field
}

/** The differences between the pages for authors, genres and books. The rest of these pages is the same. */
export interface RecordKind {
  type: 'author' | 'genre' | 'book'
  storeKeys: RecordStoreKeys
  store: StoreModule
  list: {
    title: string
    /** The id of the search field in the document. */
    searchId: string
    placeholder: string
    reportFileName: string
    columns: ListColumn[]
    /** Whether the list can be filtered by visibility: public or unpublished. */
    hasStatusFilter: boolean
    /** If set, only records with books in this language are listed. The report contains all records. */
    filterLanguage?: string
  }
  editRoute: string
  /** The name of the route parameter of the edit page that contains the id. */
  idParam: string
  listRoute: string
  /** The long texts. Each of them has its own section on the edit page. */
  longTexts: { field: Field; title: string }[]
  /** The first part of the path of the public page, before the slug. */
  urlPrefix: string
  /** True for authors and genres, which have an image and a list of books. */
  isProfile: boolean
}

const actionsColumn: ListColumn = { label: 'Actions', minWidth: 154, share: 1, content: 'actions' }
const questionsColumn: ListColumn = { label: 'F.A.Q.', minWidth: 100, share: 1, content: 'questionCount' }
const descriptionColumn: ListColumn = {
  label: 'Description',
  sortKey: 'shortDescription',
  minWidth: 200,
  share: 3,
  content: 'markup',
  field: 'shortDescription',
}
const createWordCountColumn = (label: string, field: Field): ListColumn => ({
  label,
  minWidth: 100,
  share: 1,
  content: 'wordCount',
  field,
})
const createTitleColumn = (label: string, minWidth = 140): ListColumn => ({
  label,
  sortKey: 'name',
  minWidth,
  share: 2,
  content: 'title',
})

export const authorKind: RecordKind = {
  type: 'author',
  storeKeys: authorStoreKeys,
  store: ManageAuthorsStore,
  list: {
    title: 'Authors',
    searchId: 'manageAuthorsSearchField',
    placeholder: 'Find by authors...',
    reportFileName: 'authorsReport.csv',
    columns: [
      createTitleColumn('Author', 200),
      { label: 'Lifespan', minWidth: 100, share: 1, content: 'text', field: 'lifePeriod' },
      descriptionColumn,
      createWordCountColumn('BIO', 'BIO'),
      questionsColumn,
      actionsColumn,
    ],
    hasStatusFilter: true,
    filterLanguage: 'en',
  },
  editRoute: RouteNames.MANAGE_AUTHOR,
  idParam: 'authorId',
  listRoute: RouteNames.MANAGE_AUTHORS,
  longTexts: [{ field: 'BIO', title: 'Biography' }],
  urlPrefix: 'author',
  isProfile: true,
}

export const genreKind: RecordKind = {
  type: 'genre',
  storeKeys: genreStoreKeys,
  store: ManageGenresStore,
  list: {
    title: 'Genres',
    searchId: 'manageGenresSearchField',
    placeholder: 'Find by genres...',
    reportFileName: 'genresReport.csv',
    columns: [createTitleColumn('Genre', 200), descriptionColumn, questionsColumn, actionsColumn],
    hasStatusFilter: false,
  },
  editRoute: RouteNames.MANAGE_GENRE,
  idParam: 'genreId',
  listRoute: RouteNames.MANAGE_GENRES,
  longTexts: [],
  urlPrefix: 'genre',
  isProfile: true,
}

export const bookKind: RecordKind = {
  type: 'book',
  storeKeys: bookStoreKeys,
  store: ManageBooksStore,
  list: {
    title: 'Books SEO',
    searchId: 'manageBooksSearchField',
    placeholder: 'Filter by book title or author...',
    reportFileName: 'books_seo_report.csv',
    columns: [
      createTitleColumn('Book'),
      { label: 'Author', sortKey: 'author', minWidth: 120, share: 2, content: 'text', field: 'author' },
      createWordCountColumn('Brief introduction', 'briefIntroduction'),
      createWordCountColumn('About Author', 'aboutAuthor'),
      questionsColumn,
      actionsColumn,
    ],
    hasStatusFilter: true,
  },
  editRoute: RouteNames.MANAGE_BOOK,
  idParam: 'bookId',
  listRoute: RouteNames.MANAGE_BOOKS,
  longTexts: [
    { field: 'aboutAuthor', title: 'About author' },
    { field: 'briefIntroduction', title: 'Brief introduction' },
  ],
  urlPrefix: '',
  isProfile: false,
}
