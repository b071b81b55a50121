import { isNull, omitBy } from 'es-toolkit'
import type { BookMetaFile } from '@/assets/BookMetaFile'
import { store } from '@/core/rootStore'
import { hasStoreModule } from '@/core/store'
import type { ServiceResponse } from '@/data/ServiceResponse'
import {
  mergeWithStoredHashtags,
  mergeWithStoredMaterials,
  type StoredHashtag,
} from '@/data/documents/mergeMaterials'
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

/** The study guide of a book. Only the server stores it. */
export interface StudyContent {
  materials: StoredStudyMaterials
  details?: { studyGuide?: BookMetaFile & { id: string } }
}

/** Loads that have not sent their request yet, by book id. */
const unsentLoads = new Map<string, Promise<StoredContent>>()
/**
 * The book whose materials were requested last. The user's hashtags do not belong to a book, but they can only be
 * loaded together with the materials of one.
 */
let lastBookId = ''

export const createMaterialsRequest = (bookId: string): MaterialsRequest =>
  MaterialsRequest.createBuilder()
    .setAppMode(store.getters['ContextStore/appModeGetter'])
    .setBookId(bookId)
    .build()

async function requestContent<Content extends { materials: object }>(
  bookId: string,
  options?: RequestOptions,
): Promise<Content> {
  const params = createMaterialsRequest(bookId).getContentProviderParams()
  const response = await RequestService.request<Content>('GET', 'ContentProvider', 'init', params, options)
  // An empty response means that the request has failed. It must not be mistaken for an empty list of materials.
  if (!response.ok || !response.data?.materials) throw new Error('The materials could not be loaded')
  return response.data
}

async function startLoadingContent(bookId: string): Promise<StoredContent> {
  // The annotations, categories and hashtags of a book are loaded at the same time, so that they can share a request.
  await new Promise((resolve) => setTimeout(resolve))
  unsentLoads.delete(bookId)
  return requestContent(bookId)
}

/** Loads the user's materials of a book. Callers share a request that has not been sent yet. */
export function loadStoredContent(bookId: string): Promise<StoredContent> {
  lastBookId = bookId
  const load = unsentLoads.get(bookId) ?? startLoadingContent(bookId)
  unsentLoads.set(bookId, load)
  return load
}

/** Loads the study guide of a book. It is requested from the server if it is missing in the stored content. */
export async function loadStudyContent(bookId: string): Promise<StudyContent> {
  const stored: StudyContent = await loadStoredContent(bookId)
  const { essayTask, test } = stored.materials
  const isComplete = essayTask && test
  const content = isComplete ? stored : await requestContent<StudyContent>(bookId, { forceOnline: true })
  // Some servers send null for an empty list.
  return { ...content, materials: omitBy(content.materials, isNull) }
}

/** Throws an error if the materials were not saved. */
function handleSaveResponse({ ok }: ServiceResponse, name: string): void {
  if (!ok) throw new Error(`The ${name} could not be saved`)
  // A load that has failed before is repeated now, because it will probably succeed like this save.
  if (hasStoreModule(store, 'MaterialsStore')) void store.dispatch('MaterialsStore/loadLostMaterials')
}

/** Loads and saves the user's materials without losing changes when a request fails. */
export const savedMaterials = {
  /** The annotations of each book, by book id. */
  annotations: createSavedSet<StoredMaterial[]>({
    load: async (bookId) => (await loadStoredContent(bookId)).materials.annotations,
    save: async (bookId, annotations) =>
      handleSaveResponse(
        await MaterialsRequestService.processAnnotationRequest(annotations, createMaterialsRequest(bookId)),
        'annotations',
      ),
    merge: (stored, mine) => mergeWithStoredMaterials(mine, stored),
  }),
  /** The categories of each book, by book id. */
  categories: createSavedSet<StoredMaterial[]>({
    load: async (bookId) => (await loadStoredContent(bookId)).materials.categories,
    save: async (bookId, categories) =>
      handleSaveResponse(
        await MaterialsRequestService.processCategoriesRequest(categories, createMaterialsRequest(bookId)),
        'categories',
      ),
    merge: (stored, mine) => mergeWithStoredMaterials(mine, stored),
  }),
  /** The user has only one list of hashtags. Its key is an empty string. */
  hashtags: createSavedSet<StoredHashtag[]>({
    load: async () => (await loadStoredContent(lastBookId)).materials.noteHashtags,
    save: async (_key, hashtags) =>
      handleSaveResponse(
        await RequestService.request('POST', 'NotesHashtagsController', 'set', hashtags),
        'hashtags',
      ),
    merge: (stored, mine) => mergeWithStoredHashtags(mine, stored),
  }),
}
