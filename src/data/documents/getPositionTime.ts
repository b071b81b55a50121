import type { BookProgressDocument } from '@/data/documents/UserDocuments'

/** When the reader went to the place of a record; older records know only when they were written. */
export const getPositionTime = ({
  placeAt,
  modifiedAt,
}: Partial<Pick<BookProgressDocument, 'placeAt' | 'modifiedAt'>>): number => placeAt ?? modifiedAt ?? 0
