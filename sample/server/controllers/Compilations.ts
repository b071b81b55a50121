import { Compilations as controller } from '@/data/controllers/Compilations'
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

/** An id may come alone: in the query, or as the JSON text of the body. */
const readId = ({ data, body }: UserRequest): string => asText(data.id) || asText(parseJson(body.toString()))

async function getCompilationById(request: UserRequest, services: Services): Promise<unknown> {
  const id = readId(request)
  const shown = (await findDefaultCompilations(services)).find(({ compilation }) => compilation._id === id)
  const own = await runOfflineHandler(
    controller.getCompilationById,
    id,
    await createDocumentContext(services.documents, request.user.id),
  )
  return 'message' in asRecord(own) ? (shown?.compilation ?? own) : own
}

async function getSelectionsByIds({ data, user }: UserRequest, services: Services): Promise<unknown> {
  const selectionsIds = [data.selectionsIds].flat().map(asText)
  const own = await controller.getSelectionsByIds(
    { selectionsIds },
    await createDocumentContext(services.documents, user.id),
  )
  const items = new Map<string, CompilationItemDocument>(own.map((item) => [item._id, item]))
  if (items.size < selectionsIds.length) {
    for (const { context, compilation } of await findDefaultCompilations(services)) {
      const wanted = compilation.items.filter((id) => selectionsIds.includes(id) && !items.has(id))
      const found = await controller.getSelectionsByIds({ selectionsIds: wanted }, context)
      found.forEach((item) => items.set(item._id, item))
    }
  }
  return selectionsIds.flatMap((id) => items.get(id) ?? [])
}

/** Only administrators show a compilation to everybody. */
function readPersistRequest({ data, user }: UserRequest): unknown {
  const { default: isDefault, ...compilation } = asRecord(data.compilation)
  return { ...data, compilation: user.adminRole ? { ...compilation, default: isDefault } : compilation }
}

/** The same answers as on the device, over the documents of whoever asks. */
export const Compilations: Controller = {
  path: 'rest/compilations',
  actions: {
    'GET retrieveDefaultCompilations': allowAnyone(async (_request, services) =>
      (await findDefaultCompilations(services)).map(({ compilation }) => compilation),
    ),
    'GET getAllCompilations': requireSession(withUserDocuments(controller.getAllCompilations)),
    'GET getCompilationById': requireSession(getCompilationById),
    'GET getSelectionsByIds': requireSession(getSelectionsByIds),
    'POST persistCompilation': requireSession(
      withUserDocuments(controller.persistCompilation, readPersistRequest),
    ),
    'POST persistSelection': requireSession(withUserDocuments(controller.persistSelection)),
    'POST appendSelection': requireSession(withUserDocuments(controller.appendSelection)),
    'POST removeCompilation': requireSession(withUserDocuments(controller.removeCompilation, readId)),
    'POST removeSelection': requireSession(withUserDocuments(controller.removeSelection)),
    'POST copyCompilation': requireSession(withUserDocuments(controller.copyCompilation)),
    'POST moveSelectionUp': requireSession(withUserDocuments(controller.moveSelectionUp)),
    'POST moveSelectionDown': requireSession(withUserDocuments(controller.moveSelectionDown)),
    'POST changeDefaultCompilation': requireAdministrator(
      withUserDocuments(controller.changeDefaultCompilation),
    ),
    'POST changeCompilationCover': requireSession(withUserDocuments(controller.changeCompilationCover)),
    'POST editSectionTitle': requireSession(withUserDocuments(controller.editSectionTitle)),
  },
}
