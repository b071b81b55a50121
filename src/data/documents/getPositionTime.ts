import type { BookProgressDocument } from '@/data/documents/UserDocuments'

/** Returns when the user went to the stored position. Old documents contain only the time when they were saved. */
export const getPositionTime = ({
  placeAt,
  modifiedAt,
}: Partial<Pick<BookProgressDocument, 'placeAt' | 'modifiedAt'>>): number => placeAt ?? modifiedAt ?? 0
