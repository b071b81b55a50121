import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import type { StoredSyllabus } from '@/editor/syllabus/StoredSyllabus'
import { createRefusal, requireEditor, type Controller } from '../rest/Controller'
import { parsers } from '../rest/parsers'
import type { Account } from '../state/SampleState'
import { canEditPublication, listVisiblePublications } from './editorPublications'

/** The fields of a new syllabus that the server sets, whatever the request contains. */
const createDraftFields = (user: Account) => ({
  type: PublicationTypes.SYLLABUS,
  userId: user.id,
  author: user.name,
  publicationStatus: PublicationStatuses.DRAFT,
  createdAt: Date.now(),
})

const { text, number, primitive, object, list, dictionary } = parsers

const parseSyllabus = object({
  id: text,
  name: text,
  language: text,
  description: text,
  readingTime: number,
  difficulty: primitive,
  modifiedAt: number,
  // The fields of an item depend on its type.
  items: list(dictionary(primitive)),
})

/** Syllabuses, which the client calls study courses in its requests. */
export const StudyCourses: Controller = {
  path: 'rest/studyCourses',
  actions: {
    'GET studyCourse': requireEditor(
      ({ data, user }, { state }) =>
        listVisiblePublications(state.studyCourses, user).find(({ id }) => id === data.id) ?? {},
    ),

    'POST persist': requireEditor(({ data, user }, { state }) => {
      const sent = parseSyllabus(data.studyCourse) as StoredSyllabus | undefined
      const id = sent?.id
      const existing = state.studyCourses.find((syllabus) => syllabus.id === id)
      if (!id || !sent?.items) return createRefusal('A course syllabus needs an id and a list of items.')
      if (existing && !canEditPublication(user, existing)) {
        return createRefusal('This course syllabus belongs to another user.')
      }
      // A device that was offline can send an old version. It must not replace a newer one from another device.
      if (existing && Number(sent.modifiedAt) < existing.modifiedAt) {
        return { id, modifiedAt: existing.modifiedAt }
      }
      const { type, userId, author, publicationStatus, createdAt } = existing ?? createDraftFields(user)
      const stored = { ...sent, type, userId, author, publicationStatus, createdAt }
      state.studyCourses = [...state.studyCourses.filter((syllabus) => syllabus !== existing), stored]
      return { id, modifiedAt: stored.modifiedAt }
    }),
  },
}
