import type { VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'

/** Who shall see a publication from now on. */
export interface PublicationAccessStatusItem {
  id: string
  status: VisibilityStatus
  language: string
}

export const isValidAccessStatusItem = (
  item: Partial<PublicationAccessStatusItem>,
): item is PublicationAccessStatusItem => Boolean(item.id && item.status && item.language)
