import { VisibilityStatuses, type VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'

type Translate = (key: string) => string

const { AVAILABLE, NOT_AVAILABLE, HIDDEN, RESEARCH, ENCUMBERED, NOT_IN_COLLECTION } = VisibilityStatuses

/** The statuses that an editor can choose. HIDDEN exists in the catalogue, but cannot be chosen. */
const selectableStatuses: VisibilityStatus[] = [
  AVAILABLE,
  NOT_AVAILABLE,
  RESEARCH,
  ENCUMBERED,
  NOT_IN_COLLECTION,
]

const getAllLabelsMap = (translate: Translate = (key) => key): Partial<Record<VisibilityStatus, string>> => ({
  [AVAILABLE]: translate('PublicationVisibilityStatus.available.label'),
  [NOT_AVAILABLE]: translate('PublicationVisibilityStatus.notAvailable.label'),
  [HIDDEN]: translate('PublicationVisibilityStatus.hidden.label'),
  [RESEARCH]: translate('PublicationVisibilityStatus.research.label'),
  [ENCUMBERED]: translate('PublicationVisibilityStatus.encumbered.label'),
  [NOT_IN_COLLECTION]: translate('PublicationVisibilityStatus.notInCollection.label'),
})

/** The statuses that say who can see a publication, and their labels. */
export const PublicationVisibilityStatus = {
  getEnum: (): typeof VisibilityStatuses => VisibilityStatuses,
  getStatusesArray: (): VisibilityStatus[] => [...selectableStatuses],
  /** Returns whether an editor can choose the status. `getEnum` also contains the others. */
  inEnum: (status: VisibilityStatus): boolean => selectableStatuses.includes(status),
  getAllLabelsMap,
  /** Returns undefined for the status "Default". */
  getLabelByStatus: (status: VisibilityStatus, translate?: Translate): string | undefined =>
    getAllLabelsMap(translate)[status],
}
