import type { BookMetaFile } from '@/assets/BookMetaFile'
import { store } from '@/core/rootStore'
import { hasStoreModule } from '@/core/store'
import type { ServiceResponse } from '@/data/ServiceResponse'
import { mergeHashtags, mergeMaterials, type StoredHashtag } from '@/data/documents/mergeMaterials'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import { MaterialsRequest } from '@/data/MaterialsRequest'
import { type RequestOptions, RequestService } from '@/data/RequestService'
import { createSavedSet } from '@/data/savedSet'
import type { StoredStudyMaterials } from '@/materials/records/StoredStudyMaterials'
import { MaterialsRequestService } from '@/materials/saving/MaterialsRequestService'

export interface StoredMaterials {
  annotations: StoredMaterial[]
  categories: StoredMaterial[]
  bookmarks: StoredMaterial[]
  noteHashtags: StoredHashtag[]
}

interface StoredContent {
  materials: StoredMaterials & StoredStudyMaterials
  details?: StudyContent['details']
}

/** What only the server keeps. */
export interface StudyContent {
  materials: StoredStudyMaterials
  details?: { studyGuide?: BookMetaFile & { id: string } }
}

const reads = new Map<string, Promise<StoredContent>>()
/** The hashtags belong to no book, yet they come with one. */
let lastBookId = ''

export const createMaterialsRequest = (bookId: string): MaterialsRequest =>
  MaterialsRequest.createBuilder()
    .setAppMode(store.getters['ContextStore/appModeGetter'])
    .setBookId(bookId)
    .build()

/** Where nobody takes a request the answer is empty; that must not pass for an empty set. */
function dataOf<T>({ ok, data }: ServiceResponse<T>, task: string): T {
  if (!ok || !data) throw new Error(`Nobody could ${task}`)
  return data
}

async function requestContent<Content extends { materials: object }>(
  bookId: string,
  options?: RequestOptions,
): Promise<Content> {
  const params = createMaterialsRequest(bookId).getContentProviderParams()
  const answer = await RequestService.request<Content>('GET', 'ContentProvider', 'init', params, options)
  const content = dataOf(answer, 'read the materials')
  if (!content.materials) throw new Error('The answer holds no materials')
  return content
}

async function startRead(bookId: string): Promise<StoredContent> {
  // All sets of a book ask in one go, each as soon as its last save has ended.
  await new Promise((resolve) => setTimeout(resolve))
  reads.delete(bookId)
  return requestContent(bookId)
}

/** What is stored of a book; who asks before the request has begun shares it. */
export function loadStoredContent(bookId: string): Promise<StoredContent> {
  lastBookId = bookId
  const read = reads.get(bookId) ?? startRead(bookId)
  reads.set(bookId, read)
  return read
}

/** The device answers first and has no study materials: then the server is asked again. */
export async function loadStudyContent(bookId: string): Promise<StudyContent> {
  const content: StudyContent = await loadStoredContent(bookId)
  const { essayTask, test } = content.materials
  return essayTask && test ? content : requestContent<StudyContent>(bookId, { forceOnline: true })
}

function expectStored({ ok }: ServiceResponse, what: string): void {
  if (!ok) throw new Error(`Nobody could save the ${what}`)
  // Before a set is saved it is read: what could not be shown until now can be.
  if (hasStoreModule(store, 'MaterialsStore')) void store.dispatch('MaterialsStore/loadLostMaterials')
}

/** Everything that is kept of books goes through these, so that no failed load and no late save loses any. */
export const savedMaterials = {
  /** By book. */
  annotations: createSavedSet<StoredMaterial[]>({
    load: async (bookId) => (await loadStoredContent(bookId)).materials.annotations,
    save: async (bookId, annotations) =>
      expectStored(
        await MaterialsRequestService.processAnnotationRequest(annotations, createMaterialsRequest(bookId)),
        'annotations',
      ),
    merge: (stored, mine) => mergeMaterials(mine, stored, false),
  }),
  /** By book. */
  categories: createSavedSet<StoredMaterial[]>({
    load: async (bookId) => (await loadStoredContent(bookId)).materials.categories,
    save: async (bookId, categories) =>
      expectStored(
        await MaterialsRequestService.processCategoriesRequest(categories, createMaterialsRequest(bookId)),
        'categories',
      ),
    merge: (stored, mine) => mergeMaterials(mine, stored, false),
  }),
  /** One list of each user, under an empty key. */
  hashtags: createSavedSet<StoredHashtag[]>({
    load: async () => (await loadStoredContent(lastBookId)).materials.noteHashtags,
    save: async (_key, hashtags) =>
      expectStored(
        await RequestService.request('POST', 'NotesHashtagsController', 'set', hashtags),
        'hashtags',
      ),
    merge: (stored, mine) => mergeHashtags(mine, stored, false),
  }),
}
