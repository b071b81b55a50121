import {
  PublicationStatuses,
  type PublicationStatus,
} from '@/core/constants/publications/PublicationStatuses'

interface StatusDisplay {
  label: string
  class: string
  icon: 'ico-exclamation' | 'ico-checked'
}

const displays: Record<PublicationStatus, StatusDisplay> = {
  [PublicationStatuses.DRAFT]: {
    label: 'PublicationStatus.draft.label',
    class: 'draft',
    icon: 'ico-exclamation',
  },
  [PublicationStatuses.PUBLISHED]: {
    label: 'PublicationStatus.published.label',
    class: 'published',
    icon: 'ico-checked',
  },
  [PublicationStatuses.UNPUBLISHED]: {
    label: 'PublicationStatus.unpublished.label',
    class: 'unpublished',
    icon: 'ico-exclamation',
  },
}

/** How the status of an editor's publication is shown. Labels are message keys. */
export const PublicationStatusLabels = {
  getPublicationStatusLabel: (status: PublicationStatus): string => displays[status].label,
  getPublicationStatusClass: (status: PublicationStatus): string => displays[status].class,
  getPublicationStatusIcon: (status: PublicationStatus): StatusDisplay['icon'] => displays[status].icon,
}
