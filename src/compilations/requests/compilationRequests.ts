import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { RequestService } from '@/data/RequestService'

/** An excerpt or a heading as it is sent: locators go as text. */
export type ItemToStore = Partial<CompilationItemDocument>

export interface Addition {
  compilationId: string
  selection: ItemToStore | ItemToStore[]
  position?: number
  bookId?: string
}

/** Nobody may take a request, or it is refused; then nothing was stored. */
async function request(method: 'get' | 'post', action: string, data: unknown): Promise<unknown> {
  const answer = await RequestService.request(method, 'Compilations', action, data)
  if (!answer.ok) throw new Error(`Nobody could ${action}`)
  return answer.data
}

async function requestRecord<T>(method: 'get' | 'post', action: string, data: unknown): Promise<T> {
  const record = await request(method, action, data)
  if (!record) throw new Error(`The answer to ${action} is empty`)
  return record as T
}

/** The documents of compilations, on the device or on the server. Each fails unless it was done. */
export const compilationRequests = {
  getCompilation: (id: string) => requestRecord<CompilationDocument>('get', 'getCompilationById', id),
  /** In the order of the ids; those that have not arrived yet are missing. */
  getItems: (selectionsIds: readonly string[]) =>
    requestRecord<CompilationItemDocument[]>('get', 'getSelectionsByIds', { selectionsIds }),
  persistCompilation: (data: { compilation: Partial<CompilationDocument>; selections?: ItemToStore[] }) =>
    requestRecord<CompilationDocument>('post', 'persistCompilation', data),
  persistSelection: (data: { compilationId: string; selectionData: ItemToStore }) =>
    request('post', 'persistSelection', data),
  appendSelection: (data: Addition) =>
    requestRecord<CompilationItemDocument[]>('post', 'appendSelection', data),
  removeCompilation: (id: string) => request('post', 'removeCompilation', id),
  copyCompilation: (data: { compilationId: string; coverFileName?: string }) =>
    request('post', 'copyCompilation', data),
  changeDefaultCompilation: (data: { compilationId: string; isDefault: boolean }) =>
    request('post', 'changeDefaultCompilation', data),
  changeCompilationCover: (data: { compilationId: string; coverFileName: string }) =>
    request('post', 'changeCompilationCover', data),
}
