export const PublicationStatuses = {
  DRAFT: 0,
  PUBLISHED: 1,
  UNPUBLISHED: 2,
} as const

export type PublicationStatus = (typeof PublicationStatuses)[keyof typeof PublicationStatuses]
