import {
  PublicationStatuses,
  type PublicationStatus,
} from '@/core/constants/publications/PublicationStatuses'

interface StatusDisplay {
  label: string
  class: string
  icon: 'ico-exclamation' | 'ico-checked'
}

const displayByStatus: Record<PublicationStatus, StatusDisplay> = {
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

/** How the publication status (draft, published or unpublished) is shown to editors. Labels are message keys. */
export const PublicationStatusLabels = {
  getPublicationStatusLabel: (status: PublicationStatus): string => displayByStatus[status].label,
  getPublicationStatusClass: (status: PublicationStatus): string => displayByStatus[status].class,
  getPublicationStatusIcon: (status: PublicationStatus): StatusDisplay['icon'] =>
    displayByStatus[status].icon,
}
