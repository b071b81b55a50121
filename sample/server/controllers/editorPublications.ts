import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import type { RelatedStudyGuide } from '@/library/records/RelatedStudyGuides'
import type { Account, SampleState } from '../state/SampleState'

/** A syllabus, study guide or library set. */
interface EditorPublication {
  userId?: string
  userIds?: string[]
  publicationStatus?: number
}

/** Editors may change their own publications, and administrators those of everyone. */
export const canEditPublication = (user: Account, { userId, userIds = [] }: EditorPublication): boolean =>
  user.adminRole || userId === user.id || userIds.includes(user.id)

/** Leaves out the drafts of other editors, unless the user is an administrator. */
export const listVisiblePublications = <Kind extends EditorPublication>(
  publications: Kind[],
  user: Account,
): Kind[] =>
  publications.filter(
    (publication) =>
      publication.publicationStatus === PublicationStatuses.PUBLISHED ||
      canEditPublication(user, publication),
  )

/** Returns the fields about study guides in the response to `getBookInfo`. */
export function getStudyGuideInfo(
  { studyGuides, defaultStudyGuides }: SampleState,
  bookId: string,
  user?: Account,
) {
  const visibleGuides = user ? listVisiblePublications(studyGuides, user) : []
  const relatedStudyGuides = visibleGuides
    .filter((guide) => guide.bookId === bookId)
    .map(({ _id, name = '', publicationStatus }): RelatedStudyGuide => ({ id: _id, name, publicationStatus }))
  return {
    defaultStudyGuideId: defaultStudyGuides[bookId] ?? '',
    currentStudyGuideId: '',
    relatedStudyGuides,
  }
}
