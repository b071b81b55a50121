import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { LibraryTexts } from '../files/LibraryTexts'
import { anybody, type Controller } from '../rest/Controller'

const published = {
  type: 'LibrarySet',
  isOriginal: true,
  publicationStatus: PublicationStatuses.PUBLISHED,
  createdAt: Date.UTC(2025, 0, 1),
  statusModifiedAt: Date.UTC(2025, 0, 1),
}

export const LibrarySet: Controller = {
  path: 'rest/libraryset',
  actions: {
    'GET librarySetSearch': anybody(({ runId }, { state }) =>
      state.sessions.some((session) => session.runId === runId)
        ? LibraryTexts.librarySets.map((set) => ({ ...published, ...set }))
        : { statusMessages: [{ text: { key: 'server.auth.userNotFound.error' } }] },
    ),
  },
}
