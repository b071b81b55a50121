import { VisibilityStatuses, type VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'

type Translate = (key: string) => string

const { AVAILABLE, NOT_AVAILABLE, HIDDEN, RESEARCH, ENCUMBERED, NOT_IN_COLLECTION } = VisibilityStatuses

/** Hidden publications keep their status; nobody can choose it. */
const offered: VisibilityStatus[] = [AVAILABLE, NOT_AVAILABLE, RESEARCH, ENCUMBERED, NOT_IN_COLLECTION]

const getAllLabelsMap = (translate: Translate = (key) => key): Partial<Record<VisibilityStatus, string>> => ({
  [AVAILABLE]: translate('PublicationVisibilityStatus.available.label'),
  [NOT_AVAILABLE]: translate('PublicationVisibilityStatus.notAvailable.label'),
  [HIDDEN]: translate('PublicationVisibilityStatus.hidden.label'),
  [RESEARCH]: translate('PublicationVisibilityStatus.research.label'),
  [ENCUMBERED]: translate('PublicationVisibilityStatus.encumbered.label'),
  [NOT_IN_COLLECTION]: translate('PublicationVisibilityStatus.notInCollection.label'),
})

/** Who sees a publication of the catalogue. */
export const PublicationVisibilityStatus = {
  getEnum: (): typeof VisibilityStatuses => VisibilityStatuses,
  getStatusesArray: (): VisibilityStatus[] => [...offered],
  inEnum: (status: VisibilityStatus): boolean => offered.includes(status),
  getAllLabelsMap,
  /** Nothing for the default status. */
  getLabelByStatus: (status: VisibilityStatus, translate?: Translate): string | undefined =>
    getAllLabelsMap(translate)[status],
}
