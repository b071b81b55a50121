/*
 * Lets an editor work on a draft while the original stays unchanged, then moves the result back.
 * `createCopy` links the original to its copy through `studyGuideCopyId`. `pushChanges` accepts
 * the two guides only if that link matches, and then removes both the link and the copy.
 */
import { randomUUID } from 'node:crypto'
import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { createRefusal, requireEditor, type Controller, type UserRequest } from '../rest/Controller'
import type { SampleState } from '../state/SampleState'
import { canEditPublication } from './editorPublications'

const notFound = createRefusal('This study guide was not found.')

/**
 * A guide that the user may not edit is treated like an unknown id, so both lead to `notFound`.
 */
const findEditableGuide = ({ studyGuides }: SampleState, { user }: UserRequest, id: unknown) =>
  studyGuides.find((guide) => guide._id === id && canEditPublication(user, guide))

/** Changes to a published study guide. The editor changes a copy, whose content then replaces that of the original. */
export const StudyGuide: Controller = {
  path: 'rest/studyGuide',
  actions: {
    'POST createCopy': requireEditor((request, { state }) => {
      const original = findEditableGuide(state, request, request.data.studyGuideId)
      if (!original) return notFound
      // A repeated request returns the linked copy, which keeps the edits already made in it.
      const existingCopy = findEditableGuide(state, request, original.studyGuideCopyId)
      if (existingCopy) return existingCopy
      const publicationStatus = PublicationStatuses.DRAFT
      const copy = { ...original, _id: randomUUID(), isOriginal: false, publicationStatus }
      state.studyGuides.push(copy)
      original.studyGuideCopyId = copy._id
      return copy
    }),

    'POST pushChanges': requireEditor((request, { state }) => {
      const original = findEditableGuide(state, request, request.data.originalStudyGuideId)
      const copy = findEditableGuide(state, request, request.data.copyStudyGuideId)
      if (!original || !copy || original.studyGuideCopyId !== copy._id) return notFound
      // These values are saved because `Object.assign` would otherwise give the original the
      // copy's id and its draft status.
      const { _id, isOriginal, publicationStatus } = original
      Object.assign(original, copy, { _id, isOriginal, publicationStatus })
      // Without the link, the next `createCopy` starts a new copy from the updated original.
      delete original.studyGuideCopyId
      state.studyGuides = state.studyGuides.filter((guide) => guide !== copy)
      return original
    }),
  },
}
