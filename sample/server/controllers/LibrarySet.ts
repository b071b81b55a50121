import { randomUUID } from 'node:crypto'
import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { requireAdministrator, allowAnyone, createRefusal, type Controller } from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import type { SampleState, StoredLibrarySet } from '../state/SampleState'

const notFound = createRefusal('This library set was not found.')

const findSet = ({ librarySets }: SampleState, id: unknown): StoredLibrarySet | undefined =>
  librarySets.find((set) => set.id === id)

const describeDraft = () => ({
  id: randomUUID(),
  type: 'LibrarySet' as const,
  publicationStatus: PublicationStatuses.DRAFT,
  createdAt: Date.now(),
  statusModifiedAt: Date.now(),
})

export const LibrarySet: Controller = {
  path: 'rest/libraryset',
  actions: {
    'GET librarySetSearch': allowAnyone(({ user }, { state }) => {
      if (!user) return { statusMessages: [{ text: { key: 'server.auth.userNotFound.error' } }] }
      return state.librarySets.filter(
        ({ isOriginal, publicationStatus }) =>
          user.adminRole || (isOriginal && publicationStatus === PublicationStatuses.PUBLISHED),
      )
    }),

    'POST librarySet': requireAdministrator(({ user }, { state }) => {
      if (state.librarySets.some(({ userId }) => userId === user.id))
        return createRefusal('You can create only one library set.')
      const set = { ...describeDraft(), userId: user.id, isOriginal: true, name: '', description: '' }
      state.librarySets.push({ ...set, publicationIds: [] })
      return state.librarySets.at(-1)
    }),

    'PUT librarySet': requireAdministrator(({ data }, { state }) => {
      const { id, name, description, readingTime, publicationIds } = asRecord(data.query)
      const set = findSet(state, id)
      if (!set || !Array.isArray(publicationIds)) return notFound
      Object.assign(set, {
        name: asText(name),
        description: asText(description),
        readingTime: Number(readingTime) || 0,
        publicationIds: publicationIds.map(asText),
      })
      return { id }
    }),

    'POST copyLibrarySet': requireAdministrator(({ data }, { state }) => {
      const original = findSet(state, data.originalId)
      if (!original?.isOriginal) return notFound
      const known = findSet(state, original.copyId)
      if (known) return known
      const { userId: _author, ...content } = original
      const copy = { ...content, ...describeDraft(), isOriginal: false, originalId: original.id }
      state.librarySets.push(copy)
      original.copyId = copy.id
      return copy
    }),

    'PUT copyLibrarySet': requireAdministrator(({ data }, { state }) => {
      const original = findSet(state, data.originalId)
      const copy = findSet(state, data.copyId)
      if (!original || copy?.originalId !== original.id) return notFound
      const { name, description, readingTime, publicationIds } = copy
      Object.assign(original, { name, description, readingTime, publicationIds })
      delete original.copyId
      state.librarySets = state.librarySets.filter((set) => set !== copy)
      return original
    }),
  },
}
