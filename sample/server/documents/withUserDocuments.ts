import type { DocumentContext, OfflineHandler } from '@/data/controllers/OfflineHandler'
import { createRefusal, type UserRequest } from '../rest/Controller'
import type { Services } from '../Services'
import { createDocumentContext } from './createDocumentContext'

/** Runs a handler that normally answers requests on a device. Returns a refusal if it fails. */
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
 * Returns an action that runs such a handler with the user's documents on this server. `getData` returns the data for
 * the handler.
 */
export const withUserDocuments =
  (handler: OfflineHandler, getData: (request: UserRequest) => unknown = ({ data }) => data) =>
  async (request: UserRequest, { documents }: Services): Promise<unknown> =>
    runOfflineHandler(handler, getData(request), await createDocumentContext(documents, request.user.id))
