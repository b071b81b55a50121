import { chunk } from 'es-toolkit'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { RequestService, type RequestOptions } from '@/data/RequestService'

/** The ids are sent in the URL, whose length is limited. */
const MAX_IDS_PER_REQUEST = 100

async function requestCompilationData<T>(
  action: string,
  data: unknown,
  options?: RequestOptions,
): Promise<T> {
  const response = await RequestService.request<T>('get', 'Compilations', action, data, options)
  if (!response.ok || !response.data) {
    throw Object.assign(new Error(`${action} returned no data`), { type: ErrorTypes.EMPTY_DATA })
  }
  return response.data
}

/** Rejects with an error of the type "emptyData" if the compilation does not exist. */
export const loadCompilation = (id: string): Promise<CompilationDocument> =>
  requestCompilationData('getCompilationById', id)

export const loadAllCompilations = (): Promise<CompilationDocument[]> =>
  requestCompilationData('getAllCompilations', undefined)

const requestItems = async (
  ids: readonly string[],
  options?: RequestOptions,
): Promise<CompilationItemDocument[]> => {
  const parts = chunk(ids, MAX_IDS_PER_REQUEST).map((selectionsIds) =>
    requestCompilationData<CompilationItemDocument[]>('getSelectionsByIds', { selectionsIds }, options),
  )
  return (await Promise.all(parts)).flat()
}

/**
 * Returns the items in the order of `ids`. Items that are not on the device are requested from the server: they may
 * not be replicated yet, or belong to a compilation that all users see. Items that cannot be found are left out.
 */
export async function loadCompilationItems(ids: readonly string[]): Promise<CompilationItemDocument[]> {
  const wantedIds = ids.filter(Boolean)
  const items = new Map((await requestItems(wantedIds)).map((item) => [item._id, item]))
  const missingIds = wantedIds.filter((id) => !items.has(id))
  for (const item of await requestItems(missingIds, { forceOnline: true }).catch(() => [])) {
    items.set(item._id, item)
  }
  return wantedIds.flatMap((id) => items.get(id) ?? [])
}
