export const RecentTabTypes = { BOOKS: 'books', COMPILATIONS: 'compilations' } as const

export type RecentTabType = (typeof RecentTabTypes)[keyof typeof RecentTabTypes]
