import { Compilations as controller } from '@/data/controllers/Compilations'
import type { CompilationItemDocument } from '@/data/documents/UserDocuments'
import { findDefaultCompilations } from '../documents/findDefaultCompilations'
import { openPlace } from '../documents/openPlace'
import { answerAsDevice, overOwnDocuments } from '../documents/overOwnDocuments'
import { administrator, anybody, type Controller, session, type UserRequest } from '../rest/Controller'
import { recordOf, textOf } from '../rest/fields'
import { parseJson } from '../rest/parseJson'
import type { Services } from '../Services'

/** An id may come alone: in the query, or as the JSON text of the body. */
const readId = ({ data, body }: UserRequest): string => textOf(data.id) || textOf(parseJson(body.toString()))

async function getCompilationById(request: UserRequest, services: Services): Promise<unknown> {
  const id = readId(request)
  const shown = (await findDefaultCompilations(services)).find(({ compilation }) => compilation._id === id)
  const own = await answerAsDevice(
    controller.getCompilationById,
    id,
    await openPlace(services.documents, request.user.id),
  )
  return 'message' in recordOf(own) ? (shown?.compilation ?? own) : own
}

async function getSelectionsByIds({ data, user }: UserRequest, services: Services): Promise<unknown> {
  const selectionsIds = [data.selectionsIds].flat().map(textOf)
  const own = await controller.getSelectionsByIds(
    { selectionsIds },
    await openPlace(services.documents, user.id),
  )
  const items = new Map<string, CompilationItemDocument>(own.map((item) => [item._id, item]))
  if (items.size < selectionsIds.length) {
    for (const { place, compilation } of await findDefaultCompilations(services)) {
      const wanted = compilation.items.filter((id) => selectionsIds.includes(id) && !items.has(id))
      const found = await controller.getSelectionsByIds({ selectionsIds: wanted }, place)
      found.forEach((item) => items.set(item._id, item))
    }
  }
  return selectionsIds.flatMap((id) => items.get(id) ?? [])
}

/** Only administrators show a compilation to everybody. */
function readPersistRequest({ data, user }: UserRequest): unknown {
  const { default: isDefault, ...compilation } = recordOf(data.compilation)
  return { ...data, compilation: user.adminRole ? { ...compilation, default: isDefault } : compilation }
}

/** The same answers as on the device, over the documents of whoever asks. */
export const Compilations: Controller = {
  path: 'rest/compilations',
  actions: {
    'GET retrieveDefaultCompilations': anybody(async (_request, services) =>
      (await findDefaultCompilations(services)).map(({ compilation }) => compilation),
    ),
    'GET getAllCompilations': session(overOwnDocuments(controller.getAllCompilations)),
    'GET getCompilationById': session(getCompilationById),
    'GET getSelectionsByIds': session(getSelectionsByIds),
    'POST persistCompilation': session(overOwnDocuments(controller.persistCompilation, readPersistRequest)),
    'POST persistSelection': session(overOwnDocuments(controller.persistSelection)),
    'POST appendSelection': session(overOwnDocuments(controller.appendSelection)),
    'POST removeCompilation': session(overOwnDocuments(controller.removeCompilation, readId)),
    'POST removeSelection': session(overOwnDocuments(controller.removeSelection)),
    'POST copyCompilation': session(overOwnDocuments(controller.copyCompilation)),
    'POST moveSelectionUp': session(overOwnDocuments(controller.moveSelectionUp)),
    'POST moveSelectionDown': session(overOwnDocuments(controller.moveSelectionDown)),
    'POST changeDefaultCompilation': administrator(overOwnDocuments(controller.changeDefaultCompilation)),
    'POST changeCompilationCover': session(overOwnDocuments(controller.changeCompilationCover)),
    'POST editSectionTitle': session(overOwnDocuments(controller.editSectionTitle)),
  },
}
