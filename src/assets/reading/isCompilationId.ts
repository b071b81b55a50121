/** Compilations are built on the device, from records. */
export const isCompilationId = (publicationId: string): boolean => publicationId.includes('compilation')
