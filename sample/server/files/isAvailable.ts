import type { BookEntry } from '../../library/publishing/Publication'

/** Whether all users can read a publication. "Default" means that no editor has chosen a status. */
export const isAvailable = ({ accessStatus }: Pick<BookEntry, 'accessStatus'>): boolean =>
  accessStatus === 'Available' || accessStatus === 'Default'
