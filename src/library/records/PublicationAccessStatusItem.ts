import type { VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'

/** A new access status for a publication. It determines who can see it. */
export interface PublicationAccessStatusItem {
  id: string
  status: VisibilityStatus
  language: string
}

export const isValidAccessStatusItem = (
  item: Partial<PublicationAccessStatusItem>,
): item is PublicationAccessStatusItem => Boolean(item.id && item.status && item.language)
