import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import type { StoredSyllabus } from '@/editor/syllabus/StoredSyllabus'
import { requireEditor, createRefusal, type Controller } from '../rest/Controller'
import { parsers } from '../rest/parsers'
import type { Account } from '../state/SampleState'
import { listVisiblePublications, canEditPublication } from './editorPublications'

/** Of whoever composes a course the server knows more than the request says. */
const describeNew = (user: Account) => ({
  type: PublicationTypes.SYLLABUS,
  userId: user.id,
  author: user.name,
  publicationStatus: PublicationStatuses.DRAFT,
  createdAt: Date.now(),
  modifiedAt: 0,
})

const { text, number, primitive, object, list, dictionary } = parsers

/** An item has the fields of its type; all of them are plain. */
const readCourse = object({
  id: text,
  name: text,
  language: text,
  description: text,
  readingTime: number,
  difficulty: primitive,
  modifiedAt: number,
  items: list(dictionary(primitive)),
})

/** The study courses that editors compose. */
export const StudyCourses: Controller = {
  path: 'rest/studyCourses',
  actions: {
    'GET studyCourse': requireEditor(
      ({ data, user }, { state }) =>
        listVisiblePublications(state.studyCourses, user).find(({ id }) => id === data.id) ?? {},
    ),

    'POST persist': requireEditor(({ data, user }, { state }) => {
      const sent = readCourse(data.studyCourse) as StoredSyllabus | undefined
      const id = sent?.id
      const known = state.studyCourses.find((course) => course.id === id)
      if (!id || !sent?.items) return createRefusal('This is not a study course.')
      if (known && !canEditPublication(user, known))
        return createRefusal('This study course belongs to somebody else.')
      const { type, userId, author, publicationStatus, createdAt, modifiedAt } = known ?? describeNew(user)
      // What a device sends late is older than what another one has stored.
      if (Number(sent.modifiedAt) < modifiedAt) return { id, modifiedAt }
      const stored = { ...sent, type, userId, author, publicationStatus, createdAt }
      state.studyCourses = [...state.studyCourses.filter((course) => course !== known), stored]
      return { id, modifiedAt: stored.modifiedAt }
    }),
  },
}
