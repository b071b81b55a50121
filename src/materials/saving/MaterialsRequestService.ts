import type { MaterialsRequest } from '@/data/MaterialsRequest'
import type { ServiceResponse } from '@/data/ServiceResponse'
import type { HttpResponse } from '@/data/fetchResponse'
import { RequestService } from '@/data/RequestService'
import { RestClient } from '@/data/RestClient'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { RawEssayTask } from '@/materials/records/EssayTaskMaterial'
import type { RawTest } from '@/materials/records/RawTest'

/** A material, or its stored form. */
type Sendable<T, Stored = StoredMaterial> = { createRawMaterial(): T } | Stored
/** One list, or several lists by block or paragraph. */
type Lists<T> = readonly T[] | Readonly<Record<string, readonly T[]>>

const toRawMaterial = (material: Sendable<unknown, object>): unknown =>
  'createRawMaterial' in material ? material.createRawMaterial() : material

const flatten = <T>(lists: Lists<T>): T[] =>
  Array.isArray(lists) ? (lists as T[]) : Object.values(lists as Record<string, T[]>).flat()

const createRequestBody = (materials: object, reqParams: MaterialsRequest): object => ({
  ...reqParams.toJSON(),
  materials,
})

const sendUpdate = (materials: object, reqParams: MaterialsRequest): Promise<ServiceResponse> =>
  RequestService.request('POST', 'Materials', 'update', createRequestBody(materials, reqParams))

/**
 * The requests that store the materials of a book. `RequestService` can save annotations and categories on the device.
 * The other requests use `RestClient`, because only the server can store study materials and create speech.
 */
export const MaterialsRequestService = {
  /** Returns the body of an update request. Despite the name, it is not a query. */
  queryBuilder: createRequestBody,

  processAnnotationRequest: (
    annotations: Lists<Sendable<object>>,
    reqParams: MaterialsRequest,
  ): Promise<ServiceResponse> =>
    sendUpdate({ annotations: flatten(annotations).map(toRawMaterial) }, reqParams),

  processCategoriesRequest: (
    categories: Lists<Sendable<object>>,
    reqParams: MaterialsRequest,
  ): Promise<ServiceResponse> =>
    sendUpdate({ categories: flatten(categories).map(toRawMaterial) }, reqParams),

  processParaNoteRequest: (
    { paragraphNotes }: { paragraphNotes: Lists<Sendable<object>> },
    reqParams: MaterialsRequest,
  ) => {
    // The server calls paragraph notes "comments".
    const comments = flatten(paragraphNotes).map(toRawMaterial)
    return RestClient.restRequest('POST', 'Materials', 'update', createRequestBody({ comments }, reqParams))
  },

  processEssayTaskRequest: (essay: Sendable<RawEssayTask, RawEssayTask>) =>
    RestClient.restRequest('POST', 'ManageEssayTask', 'persistEssayTask', toRawMaterial(essay)),

  processTestChangeRequest: <T = unknown>(test: Sendable<RawTest, RawTest>) =>
    RestClient.restRequest<T>('POST', 'ManageTests', 'persistTest', toRawMaterial(test)),

  /** Requests speech for a text. The blob contains audio, or JSON with the reason why the server has created none. */
  async sendRequestToCreateTts(text: string, lang: string): Promise<HttpResponse<Blob>> {
    const request = await RestClient.createRequestParams('GET', 'Publications', 'createTtsAudio', {
      text,
      lang,
    })
    return RestClient.sendReq<Blob>({ ...request, responseType: 'blob' })
  },
}
