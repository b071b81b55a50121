import type { BookEntry } from '../../library/publishing/Publication'

/** Whether all users can read a publication. "Default" books are available, and every device downloads them. */
export const isAvailable = ({ accessStatus }: Pick<BookEntry, 'accessStatus'>): boolean =>
  accessStatus === 'Available' || accessStatus === 'Default'

/** Whether a record matches the status filter of a request: "Available", "NotAvailable" or, for all records, none. */
export const matchesStatusFilter = (isRecordAvailable: boolean, filter: unknown): boolean =>
  !filter || isRecordAvailable === (filter === 'Available')
