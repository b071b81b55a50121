import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import type { StoredSyllabus } from '@/editor/syllabus/StoredSyllabus'
import { editor, refusal, type Controller } from '../rest/Controller'
import { form } from '../rest/form'
import type { Account } from '../state/SampleState'
import { listMaterials, mayChange } from './ownMaterials'

/** Of whoever composes a course the server knows more than the request says. */
const describeNew = (user: Account) => ({
  type: PublicationTypes.SYLLABUS,
  userId: user.id,
  author: user.name,
  publicationStatus: PublicationStatuses.DRAFT,
  createdAt: Date.now(),
  modifiedAt: 0,
})

const { text, number, plain, record, list, map } = form

/** An item has the fields of its type; all of them are plain. */
const readCourse = record({
  id: text,
  name: text,
  language: text,
  description: text,
  readingTime: number,
  difficulty: plain,
  modifiedAt: number,
  items: list(map(plain)),
})

/** The study courses that editors compose. */
export const StudyCourses: Controller = {
  path: 'rest/studyCourses',
  actions: {
    'GET studyCourse': editor(
      ({ data, user }, { state }) =>
        listMaterials(state.studyCourses, user).find(({ id }) => id === data.id) ?? {},
    ),

    'POST persist': editor(({ data, user }, { state }) => {
      const sent = readCourse(data.studyCourse) as StoredSyllabus | undefined
      const id = sent?.id
      const known = state.studyCourses.find((course) => course.id === id)
      if (!id || !sent?.items) return refusal('This is not a study course.')
      if (known && !mayChange(user, known)) return refusal('This study course belongs to somebody else.')
      const { type, userId, author, publicationStatus, createdAt, modifiedAt } = known ?? describeNew(user)
      // What a device sends late is older than what another one has stored.
      if (Number(sent.modifiedAt) < modifiedAt) return { id, modifiedAt }
      const stored = { ...sent, type, userId, author, publicationStatus, createdAt }
      state.studyCourses = [...state.studyCourses.filter((course) => course !== known), stored]
      return { id, modifiedAt: stored.modifiedAt }
    }),
  },
}
