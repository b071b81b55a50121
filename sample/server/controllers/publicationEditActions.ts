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

const isOneOf = <Value>(values: Record<string, Value>, value: unknown): value is Value =>
  Object.values(values).some((known) => known === value)

const isBook = ({ publications }: Services, id: string): boolean => {
  const catalogue = publications.getCatalogue()
  return [...Object.values(catalogue).flat(), ...listAllBooks(catalogue)].some((entry) => entry.id === id)
}

/** A study course, study guide or library set that this user may change. */
const findOwnMaterial = ({ state }: Services, user: Account, id: string) =>
  [
    ...state.studyCourses.map((material) => ({ id: material.id, material })),
    ...state.studyGuides.map((material) => ({ id: material._id, material })),
    ...state.librarySets.map((material) => ({ id: material.id, material })),
  ].find((found) => found.id === id && canEditPublication(user, found.material))?.material

/** What editors change of single publications. */
export const publicationEditActions: Controller['actions'] = {
  'POST persistAccessStatus': requireAdministrator(({ body }, services) => {
    const sent = parseJson(body.toString())
    const items = (Array.isArray(sent) ? sent : []).map(asRecord)
    const statuses = items.flatMap(({ id, status }): [string, VisibilityStatus][] =>
      isBook(services, asText(id)) && isOneOf(VisibilityStatuses, status) ? [[asText(id), status]] : [],
    )
    if (!items.length || statuses.length < items.length)
      return createRefusal('These are not publication statuses.')
    Object.assign(services.state.accessStatuses, Object.fromEntries(statuses))
    return {}
  }),

  'POST persistStatus': requireEditor(({ data, user }, services) => {
    const material = findOwnMaterial(services, user, asText(data.id))
    if (!material || !isOneOf<PublicationStatus>(PublicationStatuses, data.status)) {
      return createRefusal('This material belongs to somebody else.')
    }
    Object.assign(material, { publicationStatus: data.status, statusModifiedAt: Date.now() })
    return {}
  }),

  'POST persistDefaultStudyGuide': requireEditor(({ data, user }, services) => {
    const { studyGuides, defaultStudyGuides } = services.state
    const guide = studyGuides.find(({ _id }) => _id === data.defaultStudyGuideId)
    if (!guide || guide.bookId !== data.bookId || !canEditPublication(user, guide)) {
      return createRefusal('This study guide belongs to somebody else.')
    }
    defaultStudyGuides[guide.bookId] = guide._id
    return {}
  }),

  'DELETE erasePublication': requireEditor(({ data, user }, services) => {
    const { state } = services
    const id = asText(data.publicationId)
    const material = findOwnMaterial(services, user, id)
    if (material) {
      const isOther = (one: unknown): boolean => one !== material
      state.studyCourses = state.studyCourses.filter(isOther)
      state.studyGuides = state.studyGuides.filter(isOther)
      state.librarySets = state.librarySets.filter(isOther)
    } else if (user.adminRole && isBook(services, id)) state.erasedBooks.push(id)
    else return createRefusal('You cannot delete this publication.')
    return {}
  }),
}
