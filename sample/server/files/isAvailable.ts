import type { BookEntry } from '../../library/publishing/Publication'

/** A work about which nobody has decided is open to all. */
export const isAvailable = ({ accessStatus }: Pick<BookEntry, 'accessStatus'>): boolean =>
  accessStatus === 'Available' || accessStatus === 'Default'
