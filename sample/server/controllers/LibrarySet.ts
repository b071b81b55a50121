import { randomUUID } from 'node:crypto'
import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { requireAdministrator, allowAnyone, createRefusal, type Controller } from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import type { SampleState, StoredLibrarySet } from '../state/SampleState'

const notFound = createRefusal('This library set was not found.')

const findLibrarySet = ({ librarySets }: SampleState, id: unknown): StoredLibrarySet | undefined =>
  librarySets.find((set) => set.id === id)

const createDraftFields = () => ({
  id: randomUUID(),
  type: 'LibrarySet' as const,
  publicationStatus: PublicationStatuses.DRAFT,
  createdAt: Date.now(),
  statusModifiedAt: Date.now(),
})

/**
 * Library sets. A new set is a draft until an administrator publishes it with the action `persistStatus` of
 * `Publications`. A published set is changed through a copy, which then replaces the content of the original.
 */
export const LibrarySet: Controller = {
  path: 'rest/libraryset',
  actions: {
    'GET librarySetSearch': allowAnyone(({ user }, { state }) => {
      // The client recognises a missing session by this key. A refusal has another form.
      if (!user) return { statusMessages: [{ text: { key: 'server.auth.userNotFound.error' } }] }
      return state.librarySets.filter(
        ({ isOriginal, publicationStatus }) =>
          user.adminRole || (isOriginal && publicationStatus === PublicationStatuses.PUBLISHED),
      )
    }),

    /** Creates an empty library set. */
    'POST librarySet': requireAdministrator(({ user }, { state }) => {
      if (state.librarySets.some(({ userId }) => userId === user.id))
        return createRefusal('You can create only one library set.')
      const fields = { userId: user.id, isOriginal: true, name: '', description: '', publicationIds: [] }
      const set = { ...createDraftFields(), ...fields }
      state.librarySets.push(set)
      return set
    }),

    /** Saves the content of a set, or of the copy of a published one. The client sends it in the field `query`. */
    'PUT librarySet': requireAdministrator(({ data }, { state }) => {
      const { id, name, description, readingTime, publicationIds } = asRecord(data.query)
      const set = findLibrarySet(state, id)
      if (!set || !Array.isArray(publicationIds)) return notFound
      Object.assign(set, {
        name: asText(name),
        description: asText(description),
        readingTime: Number(readingTime) || 0,
        publicationIds: publicationIds.map(asText),
      })
      return { id }
    }),

    /** Returns the copy of a set that the administrator wants to change. Creates it if there is none. */
    'POST copyLibrarySet': requireAdministrator(({ data }, { state }) => {
      const original = findLibrarySet(state, data.originalId)
      if (!original?.isOriginal) return notFound
      const existingCopy = findLibrarySet(state, original.copyId)
      if (existingCopy) return existingCopy
      // Without the user id, the copy does not count as the one library set that an administrator can create.
      const { userId: _, ...content } = original
      const copy = { ...content, ...createDraftFields(), isOriginal: false, originalId: original.id }
      state.librarySets.push(copy)
      original.copyId = copy.id
      return copy
    }),

    /** Replaces the content of the original with that of its copy, and deletes the copy. */
    'PUT copyLibrarySet': requireAdministrator(({ data }, { state }) => {
      const original = findLibrarySet(state, data.originalId)
      const copy = findLibrarySet(state, data.copyId)
      if (!original || copy?.originalId !== original.id) return notFound
      const { name, description, readingTime, publicationIds } = copy
      Object.assign(original, { name, description, readingTime, publicationIds })
      delete original.copyId
      state.librarySets = state.librarySets.filter((set) => set !== copy)
      return original
    }),
  },
}
