import { randomUUID } from 'node:crypto'
import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { requireEditor, createRefusal, type Controller, type UserRequest } from '../rest/Controller'
import type { SampleState } from '../state/SampleState'
import { canEditPublication } from './editorPublications'

const notFound = createRefusal('This study guide was not found.')

const findOwn = ({ studyGuides }: SampleState, { user }: UserRequest, id: unknown) =>
  studyGuides.find((guide) => guide._id === id && canEditPublication(user, guide))

/** A published study guide is changed in a copy. */
export const StudyGuide: Controller = {
  path: 'rest/studyGuide',
  actions: {
    'POST createCopy': requireEditor((request, { state }) => {
      const original = findOwn(state, request, request.data.studyGuideId)
      if (!original) return notFound
      const known = findOwn(state, request, original.studyGuideCopyId)
      if (known) return known
      const publicationStatus = PublicationStatuses.DRAFT
      const copy = { ...original, _id: randomUUID(), isOriginal: false, publicationStatus }
      state.studyGuides.push(copy)
      original.studyGuideCopyId = copy._id
      return copy
    }),

    'POST pushChanges': requireEditor((request, { state }) => {
      const original = findOwn(state, request, request.data.originalStudyGuideId)
      const copy = findOwn(state, request, request.data.copyStudyGuideId)
      if (!original || !copy || original.studyGuideCopyId !== copy._id) return notFound
      const { _id, isOriginal, publicationStatus } = original
      Object.assign(original, copy, { _id, isOriginal, publicationStatus })
      delete original.studyGuideCopyId
      state.studyGuides = state.studyGuides.filter((guide) => guide !== copy)
      return original
    }),
  },
}
