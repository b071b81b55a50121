import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import type { RelatedStudyGuide } from '@/library/records/RelatedStudyGuides'
import type { Account, SampleState } from '../state/SampleState'

interface Material {
  userId?: string
  userIds?: string[]
  publicationStatus?: number
}

/** Editors change what is their own, administrators everything. */
export const canEditPublication = (user: Account, { userId, userIds = [] }: Material): boolean =>
  user.adminRole || userId === user.id || userIds.includes(user.id)

/** Drafts are for their authors and for administrators. */
export const listVisiblePublications = <Kind extends Material>(materials: Kind[], user: Account): Kind[] =>
  materials.filter(
    (material) =>
      material.publicationStatus === PublicationStatuses.PUBLISHED || canEditPublication(user, material),
  )

/** The study guides of a book, as its information names them. */
export function getStudyGuideInfo(
  { studyGuides, defaultStudyGuides }: SampleState,
  id: string,
  user?: Account,
) {
  const guides = user ? listVisiblePublications(studyGuides, user).filter(({ bookId }) => bookId === id) : []
  const relatedStudyGuides = guides.map(({ _id, name = '', publicationStatus }): RelatedStudyGuide => ({
    id: _id,
    name,
    publicationStatus,
  }))
  return { defaultStudyGuideId: defaultStudyGuides[id] ?? '', currentStudyGuideId: '', relatedStudyGuides }
}
