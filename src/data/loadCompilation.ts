import { chunk } from 'es-toolkit'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { RequestService, type RequestOptions } from '@/data/RequestService'

/** Ids travel in the address, whose length is limited. */
const IDS_IN_REQUEST = 100

async function read<T>(action: string, data: unknown, options?: RequestOptions): Promise<T> {
  const answer = await RequestService.request<T>('get', 'Compilations', action, data, options)
  if (!answer.ok || !answer.data) {
    throw Object.assign(new Error(`Nobody could answer ${action}`), { type: ErrorTypes.EMPTY_DATA })
  }
  return answer.data
}

/** Fails with the type "emptyData" when there is none. */
export const loadCompilation = (id: string): Promise<CompilationDocument> => read('getCompilationById', id)

export const loadAllCompilations = (): Promise<CompilationDocument[]> => read('getAllCompilations', undefined)

const readItems = async (
  ids: readonly string[],
  options?: RequestOptions,
): Promise<CompilationItemDocument[]> => {
  const parts = chunk(ids, IDS_IN_REQUEST).map((selectionsIds) =>
    read<CompilationItemDocument[]>('getSelectionsByIds', { selectionsIds }, options),
  )
  return (await Promise.all(parts)).flat()
}

/**
 * In the order of the ids. What the device does not have the server may: items that are still on their way,
 * and those of a compilation that is there for everybody. Without them the others are shown.
 */
export async function loadCompilationItems(ids: readonly string[]): Promise<CompilationItemDocument[]> {
  const wanted = ids.filter(Boolean)
  const known = new Map((await readItems(wanted)).map((item) => [item._id, item]))
  const missing = wanted.filter((id) => !known.has(id))
  for (const item of await readItems(missing, { forceOnline: true }).catch(() => [])) {
    known.set(item._id, item)
  }
  return wanted.flatMap((id) => known.get(id) ?? [])
}
