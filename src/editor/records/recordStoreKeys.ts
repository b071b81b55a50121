import type { RecordStoreKeys } from '@/editor/records/createRecordStore'

// The names on the left are those of `createRecordStoreParts`. The names on the right are the keys in the store.

const filterGetters = {
  filterText: 'getFilterText',
  filterData: 'getFilterData',
  sortingCategory: 'getSortingCategory',
  sortingDirection: 'getSortingDirection',
  filtersWithSorting: 'getFiltersWithSorting',
} as const

const sharedMutations = {
  removeFAQQuestion: 'removeFAQQuestion',
  moveFAQQuestion: 'moveFAQQuestion',
  setFilterData: 'setFilterData',
  setFilterText: 'setFilterText',
  setSortingCategory: 'setSortingCategory',
  setSortingDirection: 'setSortingDirection',
} as const

export const authorStoreKeys = {
  module: 'ManageAuthorsStore',
  getters: {
    ...filterGetters,
    matchCount: 'getAuthorsAmountByFilters',
    rows: 'getAuthorsList',
    currentRecord: 'getCurrentAuthor',
    books: 'getAuthorsBooks',
    createImageUrl: 'getAuthorImageUrl',
  },
  mutations: {
    ...sharedMutations,
    setMatchCount: 'setAuthorsAmountByFilters',
    setRows: 'setAuthorsList',
    addRows: 'addAuthorsList',
    replaceRecord: 'addAuthorToList',
    setCurrentRecord: 'setCurrentAuthor',
    setField: 'setAuthorField',
    clearCurrentRecord: 'clearCurrentAuthor',
    setImage: 'setAuthorImage',
    setBooks: 'setAuthorsBooks',
  },
  actions: {
    searchRecords: 'searchAuthors',
    createReport: 'generateAuthorsCSVReport',
    generateAllFields: 'generateAllAuthorsFields',
    generateField: 'generateAuthorsField',
    generateQuestion: 'generateAuthorsFAQQuestion',
    loadRecord: 'getAuthor',
    fetchStoredRecord: 'fetchStoredAuthor',
    clearRecordInList: 'clearAuthorData',
    clearCurrentRecord: 'clearCurrentAuthorData',
    saveCurrentRecord: 'persistAuthor',
    searchBooks: 'searchAuthorsBooks',
    uploadImage: 'uploadAuthorImage',
    removeImage: 'removeAuthorImage',
  },
} as const satisfies RecordStoreKeys

export const genreStoreKeys = {
  module: 'ManageGenresStore',
  getters: {
    ...filterGetters,
    matchCount: 'getGenresAmountByFilters',
    rows: 'getGenresList',
    currentRecord: 'getCurrentGenre',
    books: 'getGenresBooks',
    createImageUrl: 'getGenreImageUrl',
  },
  mutations: {
    ...sharedMutations,
    setMatchCount: 'setGenresAmountByFilters',
    setRows: 'setGenresList',
    addRows: 'addGenresList',
    replaceRecord: 'addGenreToList',
    setCurrentRecord: 'setCurrentGenre',
    setField: 'setGenreField',
    clearCurrentRecord: 'clearCurrentGenre',
    setImage: 'setGenreImage',
    setBooks: 'setGenresBooks',
  },
  actions: {
    searchRecords: 'searchGenres',
    createReport: 'generateGenresCSVReport',
    generateAllFields: 'generateAllGenresFields',
    generateField: 'generateGenresField',
    generateQuestion: 'generateGenresFAQQuestion',
    loadRecord: 'getGenre',
    fetchStoredRecord: 'fetchStoredGenre',
    clearRecordInList: 'clearGenreData',
    clearCurrentRecord: 'clearCurrentGenreData',
    saveCurrentRecord: 'persistGenre',
    searchBooks: 'searchGenresBooks',
    uploadImage: 'uploadGenreImage',
    removeImage: 'removeGenreImage',
  },
} as const satisfies RecordStoreKeys

export const bookStoreKeys = {
  module: 'ManageBooksStore',
  getters: {
    ...filterGetters,
    matchCount: 'getBooksAmountByFilters',
    rows: 'getBooksList',
    currentRecord: 'getCurrentBook',
  },
  mutations: {
    ...sharedMutations,
    setMatchCount: 'setBooksAmountByFilters',
    setRows: 'setBooksList',
    addRows: 'addBooksList',
    replaceRecord: 'addBookToList',
    setCurrentRecord: 'setCurrentBook',
    setField: 'setBookSeoField',
    clearCurrentRecord: 'clearCurrentBook',
  },
  actions: {
    searchRecords: 'searchBooks',
    createReport: 'generateBooksCSVReport',
    generateAllFields: 'generateAllBookFields',
    generateField: 'generateBookField',
    generateQuestion: 'generateBookFAQQuestion',
    loadRecord: 'getBookById',
    fetchStoredRecord: 'fetchStoredBook',
    clearRecordInList: 'clearBookData',
    clearCurrentRecord: 'clearCurrentBookData',
    saveCurrentRecord: 'persistBook',
  },
} as const satisfies RecordStoreKeys
