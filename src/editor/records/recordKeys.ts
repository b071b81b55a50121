import type { RecordKeys } from '@/editor/records/createRecordStore'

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

export const authorKeys = {
  module: 'ManageAuthorsStore',
  getters: {
    ...filterGetters,
    amountByFilters: 'getAuthorsAmountByFilters',
    list: 'getAuthorsList',
    current: 'getCurrentAuthor',
    books: 'getAuthorsBooks',
    imageUrl: 'getAuthorImageUrl',
  },
  mutations: {
    ...sharedMutations,
    setAmountByFilters: 'setAuthorsAmountByFilters',
    setList: 'setAuthorsList',
    addList: 'addAuthorsList',
    putInList: 'addAuthorToList',
    setCurrent: 'setCurrentAuthor',
    setField: 'setAuthorField',
    clearCurrent: 'clearCurrentAuthor',
    setImage: 'setAuthorImage',
    setBooks: 'setAuthorsBooks',
  },
  actions: {
    search: 'searchAuthors',
    createReport: 'generateAuthorsCSVReport',
    generateAll: 'generateAllAuthorsFields',
    generateField: 'generateAuthorsField',
    generateQuestion: 'generateAuthorsFAQQuestion',
    load: 'getAuthor',
    clear: 'clearAuthorData',
    clearCurrent: 'clearCurrentAuthorData',
    persist: 'persistAuthor',
    searchBooks: 'searchAuthorsBooks',
    uploadImage: 'uploadAuthorImage',
    removeImage: 'removeAuthorImage',
  },
} as const satisfies RecordKeys

export const genreKeys = {
  module: 'ManageGenresStore',
  getters: {
    ...filterGetters,
    amountByFilters: 'getGenresAmountByFilters',
    list: 'getGenresList',
    current: 'getCurrentGenre',
    books: 'getGenresBooks',
    imageUrl: 'getGenreImageUrl',
  },
  mutations: {
    ...sharedMutations,
    setAmountByFilters: 'setGenresAmountByFilters',
    setList: 'setGenresList',
    addList: 'addGenresList',
    putInList: 'addGenreToList',
    setCurrent: 'setCurrentGenre',
    setField: 'setGenreField',
    clearCurrent: 'clearCurrentGenre',
    setImage: 'setGenreImage',
    setBooks: 'setGenresBooks',
  },
  actions: {
    search: 'searchGenres',
    createReport: 'generateGenresCSVReport',
    generateAll: 'generateAllGenresFields',
    generateField: 'generateGenresField',
    generateQuestion: 'generateGenresFAQQuestion',
    load: 'getGenre',
    clear: 'clearGenreData',
    clearCurrent: 'clearCurrentGenreData',
    persist: 'persistGenre',
    searchBooks: 'searchGenresBooks',
    uploadImage: 'uploadGenreImage',
    removeImage: 'removeGenreImage',
  },
} as const satisfies RecordKeys

export const bookKeys = {
  module: 'ManageBooksStore',
  getters: {
    ...filterGetters,
    amountByFilters: 'getBooksAmountByFilters',
    list: 'getBooksList',
    current: 'getCurrentBook',
  },
  mutations: {
    ...sharedMutations,
    setAmountByFilters: 'setBooksAmountByFilters',
    setList: 'setBooksList',
    addList: 'addBooksList',
    putInList: 'addBookToList',
    setCurrent: 'setCurrentBook',
    setField: 'setBookSeoField',
    clearCurrent: 'clearCurrentBook',
  },
  actions: {
    search: 'searchBooks',
    createReport: 'generateBooksCSVReport',
    generateAll: 'generateAllBookFields',
    generateField: 'generateBookField',
    generateQuestion: 'generateBookFAQQuestion',
    load: 'getBookById',
    clear: 'clearBookData',
    clearCurrent: 'clearCurrentBookData',
    persist: 'persistBook',
  },
} as const satisfies RecordKeys
