/** Compilations are not published like books: their files are built from database records. */
export const isCompilationId = (publicationId: string): boolean => publicationId.includes('compilation')
