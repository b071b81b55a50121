import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import type { RelatedStudyGuide } from '@/library/records/RelatedStudyGuides'
import type { Account, SampleState } from '../state/SampleState'

interface Material {
  userId?: string
  userIds?: string[]
  publicationStatus?: number
}

/** Editors change what is their own, administrators everything. */
export const mayChange = (user: Account, { userId, userIds = [] }: Material): boolean =>
  user.adminRole || userId === user.id || userIds.includes(user.id)

/** Drafts are for their authors and for administrators. */
export const listMaterials = <Kind extends Material>(materials: Kind[], user: Account): Kind[] =>
  materials.filter(
    (material) => material.publicationStatus === PublicationStatuses.PUBLISHED || mayChange(user, material),
  )

/** The study guides of a book, as its information names them. */
export function describeGuides({ studyGuides, defaultStudyGuides }: SampleState, id: string, user?: Account) {
  const guides = user ? listMaterials(studyGuides, user).filter(({ bookId }) => bookId === id) : []
  const relatedStudyGuides = guides.map(({ _id, name = '', publicationStatus }): RelatedStudyGuide => ({
    id: _id,
    name,
    publicationStatus,
  }))
  return { defaultStudyGuideId: defaultStudyGuides[id] ?? '', currentStudyGuideId: '', relatedStudyGuides }
}
