import type { BookEntry } from '../../library/publishing/Publication'

/** "Default" means that no editor has chosen a status. Everybody can read such a publication. */
export const isAvailable = ({ accessStatus }: Pick<BookEntry, 'accessStatus'>): boolean =>
  accessStatus === 'Available' || accessStatus === 'Default'
