import type { DocumentContext, OfflineHandler } from '@/data/controllers/OfflineHandler'
import { createRefusal, type UserRequest } from '../rest/Controller'
import type { Services } from '../Services'
import { createDocumentContext } from './createDocumentContext'

/** Runs one of the application's handlers for offline requests on this server. Returns a refusal if it fails. */
export async function runOfflineHandler(
  handler: OfflineHandler,
  data: unknown,
  context: DocumentContext,
): Promise<unknown> {
  try {
    return await handler(data, context)
  } catch {
    return createRefusal('The action failed.')
  }
}

/**
 * Creates an action from one of the application's handlers for offline requests. It runs with the user's documents on
 * this server. `getData` converts the request to the data that the handler expects.
 */
export const withUserDocuments =
  (handler: OfflineHandler, getData: (request: UserRequest) => unknown = ({ data }) => data) =>
  async (request: UserRequest, { documents }: Services): Promise<unknown> =>
    runOfflineHandler(handler, getData(request), await createDocumentContext(documents, request.user.id))
