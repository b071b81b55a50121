import {
  PublicationStatuses,
  type PublicationStatus,
} from '@/core/constants/publications/PublicationStatuses'
import { VisibilityStatuses, type VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'
import { listAllBooks } from '../files/listAllBooks'
import { requireAdministrator, requireEditor, createRefusal, type Controller } from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import { parseJson } from '../rest/parseJson'
import type { Services } from '../Services'
import type { Account } from '../state/SampleState'
import { canEditPublication } from './editorPublications'

const invalidStatuses = createRefusal('Each item needs the id of a publication and a valid status.')

const isOneOf = <Value>(constants: Record<string, Value>, value: unknown): value is Value =>
  Object.values(constants).some((constant) => constant === value)

/** Whether this is the id of a collection, or of a book, which can be part of a collection. */
const isInCatalogue = ({ publications }: Services, id: string): boolean => {
  const catalogue = publications.getCatalogue()
  const booksAndCollections = Object.values(catalogue).flat()
  return [...booksAndCollections, ...listAllBooks(catalogue)].some((entry) => entry.id === id)
}

/** Finds a syllabus, study guide or library set that this user may change. They are not in the catalogue. */
const findEditablePublication = ({ state }: Services, user: Account, id: string) =>
  [
    ...state.studyCourses.map((publication) => ({ publicationId: publication.id, publication })),
    ...state.studyGuides.map((publication) => ({ publicationId: publication._id, publication })),
    ...state.librarySets.map((publication) => ({ publicationId: publication.id, publication })),
  ].find(({ publicationId, publication }) => publicationId === id && canEditPublication(user, publication))
    ?.publication

/** The actions of `Publications` with which editors and administrators change or delete publications. */
export const publicationEditActions: Controller['actions'] = {
  /** Sets who may see the books and collections in a list. Changes none of them if one item is invalid. */
  'POST persistAccessStatus': requireAdministrator(({ body }, services) => {
    const sent = parseJson(body.toString())
    const items = (Array.isArray(sent) ? sent : []).map(asRecord)
    const statuses: Record<string, VisibilityStatus> = {}
    for (const { id, status } of items) {
      if (!isInCatalogue(services, asText(id)) || !isOneOf(VisibilityStatuses, status)) return invalidStatuses
      statuses[asText(id)] = status
    }
    if (!items.length) return invalidStatuses
    Object.assign(services.state.accessStatuses, statuses)
    return {}
  }),

  /** Sets whether a syllabus, study guide or library set is a draft, published or unpublished. */
  'POST persistStatus': requireEditor(({ data, user }, services) => {
    const publication = findEditablePublication(services, user, asText(data.id))
    if (!publication || !isOneOf<PublicationStatus>(PublicationStatuses, data.status)) {
      return createRefusal('This publication does not belong to you, or the new status is not valid.')
    }
    Object.assign(publication, { publicationStatus: data.status, statusModifiedAt: Date.now() })
    return {}
  }),

  'POST persistDefaultStudyGuide': requireEditor(({ data, user }, services) => {
    const { studyGuides, defaultStudyGuides } = services.state
    const guide = studyGuides.find(({ _id }) => _id === data.defaultStudyGuideId)
    if (!guide || guide.bookId !== data.bookId || !canEditPublication(user, guide)) {
      return createRefusal('This study guide does not belong to you, or not to this book.')
    }
    defaultStudyGuides[guide.bookId] = guide._id
    return {}
  }),

  'DELETE erasePublication': requireEditor(({ data, user }, services) => {
    const { state } = services
    const id = asText(data.publicationId)
    const publication = findEditablePublication(services, user, id)
    if (publication) {
      const isOther = (candidate: unknown): boolean => candidate !== publication
      state.studyCourses = state.studyCourses.filter(isOther)
      state.studyGuides = state.studyGuides.filter(isOther)
      state.librarySets = state.librarySets.filter(isOther)
    } else if (user.adminRole && isInCatalogue(services, id)) {
      state.erasedBooks.push(id)
    } else {
      return createRefusal('You cannot delete this publication.')
    }
    return {}
  }),
}
