import { Compilations as offlineController } from '@/data/controllers/Compilations'
import type { CompilationItemDocument } from '@/data/documents/UserDocuments'
import { findDefaultCompilations } from '../documents/findDefaultCompilations'
import { createDocumentContext } from '../documents/createDocumentContext'
import { runOfflineHandler, withUserDocuments } from '../documents/withUserDocuments'
import {
  requireAdministrator,
  allowAnyone,
  type Controller,
  requireSession,
  type UserRequest,
} from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import { parseJson } from '../rest/parseJson'
import type { Services } from '../Services'

/**
 * Returns the id of the compilation. `getCompilationById` receives it in the query. `removeCompilation` receives a body
 * that is only the id, as a JSON string.
 */
const getCompilationId = ({ data, body }: UserRequest): string =>
  asText(data.id) || asText(parseJson(body.toString()))

/** Returns the user's own compilation if there is one with this id, otherwise a default compilation. */
async function getCompilationById(request: UserRequest, services: Services): Promise<unknown> {
  const id = getCompilationId(request)
  const ownResult = await runOfflineHandler(
    offlineController.getCompilationById,
    id,
    await createDocumentContext(services.documents, request.user.id),
  )
  // The handler fails if the user has no compilation with this id. `runOfflineHandler` then returns a refusal.
  const isRefused = 'message' in asRecord(ownResult)
  if (!isRefused) return ownResult
  const defaults = await findDefaultCompilations(services)
  return defaults.find(({ compilation }) => compilation._id === id)?.compilation ?? ownResult
}

/** Returns the user's own items, and those of default compilations. Leaves out items that do not exist. */
async function getSelectionsByIds({ data, user }: UserRequest, services: Services): Promise<unknown> {
  const selectionsIds = [data.selectionsIds].flat().map(asText)
  const ownItems = await offlineController.getSelectionsByIds(
    { selectionsIds },
    await createDocumentContext(services.documents, user.id),
  )
  const itemsById = new Map<string, CompilationItemDocument>(ownItems.map((item) => [item._id, item]))
  if (itemsById.size < selectionsIds.length) {
    for (const { context, compilation } of await findDefaultCompilations(services)) {
      const missingIds = compilation.items.filter((id) => selectionsIds.includes(id) && !itemsById.has(id))
      const items = await offlineController.getSelectionsByIds({ selectionsIds: missingIds }, context)
      items.forEach((item) => itemsById.set(item._id, item))
    }
  }
  return selectionsIds.flatMap((id) => itemsById.get(id) ?? [])
}

/**
 * Returns the data of a request that saves a compilation. Removes the field `default` unless an administrator sent it.
 */
function getDataToSave({ data, user }: UserRequest): unknown {
  const { default: isDefault, ...compilation } = asRecord(data.compilation)
  return { ...data, compilation: user.adminRole ? { ...compilation, default: isDefault } : compilation }
}

/**
 * Compilations. Most actions use the application's own code for offline requests, with the documents that the user has
 * on this server.
 */
export const Compilations: Controller = {
  path: 'rest/compilations',
  actions: {
    'GET retrieveDefaultCompilations': allowAnyone(async (_request, services) =>
      (await findDefaultCompilations(services)).map(({ compilation }) => compilation),
    ),
    'GET getAllCompilations': requireSession(withUserDocuments(offlineController.getAllCompilations)),
    'GET getCompilationById': requireSession(getCompilationById),
    'GET getSelectionsByIds': requireSession(getSelectionsByIds),
    'POST persistCompilation': requireSession(
      withUserDocuments(offlineController.persistCompilation, getDataToSave),
    ),
    'POST persistSelection': requireSession(withUserDocuments(offlineController.persistSelection)),
    'POST appendSelection': requireSession(withUserDocuments(offlineController.appendSelection)),
    'POST removeCompilation': requireSession(
      withUserDocuments(offlineController.removeCompilation, getCompilationId),
    ),
    'POST removeSelection': requireSession(withUserDocuments(offlineController.removeSelection)),
    'POST copyCompilation': requireSession(withUserDocuments(offlineController.copyCompilation)),
    'POST moveSelectionUp': requireSession(withUserDocuments(offlineController.moveSelectionUp)),
    'POST moveSelectionDown': requireSession(withUserDocuments(offlineController.moveSelectionDown)),
    'POST changeDefaultCompilation': requireAdministrator(
      withUserDocuments(offlineController.changeDefaultCompilation),
    ),
    'POST changeCompilationCover': requireSession(
      withUserDocuments(offlineController.changeCompilationCover),
    ),
    'POST editSectionTitle': requireSession(withUserDocuments(offlineController.editSectionTitle)),
  },
}
