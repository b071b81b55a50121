/** Who can see a publication. These are the values of its field `accessStatus`. */
export const VisibilityStatuses = {
  DEFAULT: 'Default',
  AVAILABLE: 'Available',
  NOT_AVAILABLE: 'NotAvailable',
  HIDDEN: 'Hidden',
  RESEARCH: 'Research',
  ENCUMBERED: 'Encumbered',
  NOT_IN_COLLECTION: 'NotInCollection',
} as const

export type VisibilityStatus = (typeof VisibilityStatuses)[keyof typeof VisibilityStatuses]
