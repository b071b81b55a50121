import { randomUUID } from 'node:crypto'
import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { administrator, anybody, refusal, type Controller } from '../rest/Controller'
import { recordOf, textOf } from '../rest/fields'
import type { SampleState, StoredLibrarySet } from '../state/SampleState'

const notFound = refusal('This library set was not found.')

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
    'GET librarySetSearch': anybody(({ user }, { state }) => {
      if (!user) return { statusMessages: [{ text: { key: 'server.auth.userNotFound.error' } }] }
      return state.librarySets.filter(
        ({ isOriginal, publicationStatus }) =>
          user.adminRole || (isOriginal && publicationStatus === PublicationStatuses.PUBLISHED),
      )
    }),

    'POST librarySet': administrator(({ user }, { state }) => {
      if (state.librarySets.some(({ userId }) => userId === user.id))
        return refusal('You can create only one library set.')
      const set = { ...describeDraft(), userId: user.id, isOriginal: true, name: '', description: '' }
      state.librarySets.push({ ...set, publicationIds: [] })
      return state.librarySets.at(-1)
    }),

    'PUT librarySet': administrator(({ data }, { state }) => {
      const { id, name, description, readingTime, publicationIds } = recordOf(data.query)
      const set = findSet(state, id)
      if (!set || !Array.isArray(publicationIds)) return notFound
      Object.assign(set, {
        name: textOf(name),
        description: textOf(description),
        readingTime: Number(readingTime) || 0,
        publicationIds: publicationIds.map(textOf),
      })
      return { id }
    }),

    'POST copyLibrarySet': administrator(({ data }, { state }) => {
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

    'PUT copyLibrarySet': administrator(({ data }, { state }) => {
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
