/*
 * Offers one action with two jobs, chosen by whether `materials` has any keys. With keys,
 * paragraph notes are merged into the server's state, and then annotations and categories go to
 * the offline controller, together with a document context for this user. Without keys, a draft
 * study guide is built from a book in the catalogue and added to `state.studyGuides`.
 */
import { randomUUID } from 'node:crypto'
import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { Materials as offlineController } from '@/data/controllers/Materials'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import { createDocumentContext } from '../documents/createDocumentContext'
import { listAllBooks } from '../files/listAllBooks'
import { mergeParaNotes, storageFullRefusal } from '../users/studyMaterials'
import { type Controller, createRefusal, requireSession, type UserRequest } from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import type { Services } from '../Services'

/**
 * Anything but an array gives undefined, so a list that was not sent stays distinct from an empty
 * one. The cast does not check the fields of the entries.
 */
const parseMaterials = (value: unknown): StoredMaterial[] | undefined =>
  Array.isArray(value) ? (value as unknown[]).map((entry) => asRecord(entry) as StoredMaterial) : undefined

/**
 * Saves materials for a book. Annotations and their categories belong to the user's documents, which are replicated to
 * other devices. Paragraph notes, which are called `comments` in requests, belong to the state of the server.
 */
async function updateMaterials({ data, user }: UserRequest, { state, documents }: Services): Promise<object> {
  const bookId = asText(data.bookId)
  const sent = asRecord(data.materials)
  if (!bookId) return createRefusal('A book id is required.')
  // Notes come first because they can be refused for lack of space. Returning here leaves the
  // annotations and categories of the same request unwritten.
  if (sent.comments) {
    const areNotesSaved = mergeParaNotes(state, user.id, bookId, sent.comments)
    if (!areNotesSaved) return storageFullRefusal
  }
  const materials = {
    annotations: parseMaterials(sent.annotations),
    categories: parseMaterials(sent.categories),
  }
  // An empty class id becomes undefined, so the controller sees it as absent.
  const classId = asText(data.classId) || undefined
  await offlineController.update(
    { bookId, classId, materials },
    await createDocumentContext(documents, user.id),
  )
  return {}
}

function createStudyGuide({ data, user }: UserRequest, { state, publications }: Services): object {
  const book = listAllBooks(publications.getCatalogue()).find(({ id }) => id === data.bookId)
  const isEditor = user.editorRole || user.adminRole
  // Three things are needed: the role, the `editor` flag in the request and a known book. A reader
  // who sends `materials: {}` also ends up here and is refused.
  if (!isEditor || !data.editor || !book) {
    return createRefusal('Only editors can create a study guide, and only for an existing book.')
  }
  // Copies only the chosen fields of the book. Its `id` becomes `bookId`, because the guide gets
  // an `_id` of its own.
  const { id: bookId, name, author, category, language, difficulty, readingTime, wordsCount, cover } = book
  const bookFields = { bookId, name, author, category, language, difficulty, readingTime, wordsCount, cover }
  const guide = {
    _id: randomUUID(),
    type: 'StudyGuide' as const,
    ...bookFields,
    isOriginal: true,
    userIds: [user.id],
    publicationStatus: PublicationStatuses.DRAFT,
    statusModifiedAt: Date.now(),
  }
  state.studyGuides.push(guide)
  return guide
}

/**
 * Saves a user's materials for a book. A request without materials creates a study guide, which only editors may do.
 */
export const Materials: Controller = {
  path: 'rest/materials',
  actions: {
    'POST update': {
      maxBytes: 10 * 1024 * 1024,
      ...requireSession((request, services) =>
        Object.keys(asRecord(request.data.materials)).length
          ? updateMaterials(request, services)
          : createStudyGuide(request, services),
      ),
    },
  },
}
