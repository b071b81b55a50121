/** Whether the id belongs to a compilation. The files of a compilation are built from database records. */
export const isCompilationId = (publicationId: string): boolean => publicationId.includes('compilation')
