import {
  PublicationStatuses,
  type PublicationStatus,
} from '@/core/constants/publications/PublicationStatuses'

interface StatusLook {
  label: string
  class: string
  icon: 'ico-exclamation' | 'ico-checked'
}

const looks: Record<PublicationStatus, StatusLook> = {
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

/** How the status of an editor's material is shown; a label is the key of its text. */
export const PublicationStatusLabels = {
  getPublicationStatusLabel: (status: PublicationStatus): string => looks[status].label,
  getPublicationStatusClass: (status: PublicationStatus): string => looks[status].class,
  getPublicationStatusIcon: (status: PublicationStatus): StatusLook['icon'] => looks[status].icon,
}
