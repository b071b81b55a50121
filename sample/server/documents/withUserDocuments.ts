import type { DocumentContext, OfflineHandler } from '@/data/controllers/OfflineHandler'
import { createRefusal, type UserRequest } from '../rest/Controller'
import type { Services } from '../Services'
import { createDocumentContext } from './createDocumentContext'

/** What a controller of the device cannot do is refused. */
export async function runOfflineHandler(
  handler: OfflineHandler,
  data: unknown,
  place: DocumentContext,
): Promise<unknown> {
  try {
    return await handler(data, place)
  } catch {
    return createRefusal('This cannot be done.')
  }
}

/** Answers with a controller of the device, over the documents of whoever asks. */
export const withUserDocuments =
  (handler: OfflineHandler, read: (request: UserRequest) => unknown = ({ data }) => data) =>
  async (request: UserRequest, { documents }: Services): Promise<unknown> =>
    runOfflineHandler(handler, read(request), await createDocumentContext(documents, request.user.id))
