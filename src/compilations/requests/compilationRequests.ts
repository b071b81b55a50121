import type { ItemRecord } from '@/data/controllers/compilations/compilationItems'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { RequestService } from '@/data/RequestService'

export interface AppendRequest {
  compilationId: string
  selection: ItemRecord | ItemRecord[]
  position?: number
  bookId?: string
}

/** Throws if nothing was saved, because no server could be reached or the request was refused. */
async function sendChange(action: string, data: unknown): Promise<unknown> {
  const response = await RequestService.request('post', 'Compilations', action, data)
  if (!response.ok) throw new Error(`The request ${action} has failed`)
  return response.data
}

/** Like `sendChange`, but for actions that respond with the saved documents. */
async function sendChangeAndGetResult<T>(action: string, data: unknown): Promise<T> {
  const record = await sendChange(action, data)
  if (!record) throw new Error(`The response to ${action} is empty`)
  return record as T
}

/** Saves changes of compilations, on the device or on the server. Each function rejects if nothing was saved. */
export const compilationRequests = {
  persistCompilation: (data: {
    compilation: Partial<CompilationDocument>
    selections?: ItemRecord[]
    /**
     * The ids that were stored when `compilation` was loaded. Items that another device has added since then are kept.
     */
    knownItems?: readonly string[]
  }) => sendChangeAndGetResult<CompilationDocument>('persistCompilation', data),
  persistSelection: (data: { compilationId: string; selectionData: ItemRecord }) =>
    sendChange('persistSelection', data),
  appendSelection: (data: AppendRequest) =>
    sendChangeAndGetResult<CompilationItemDocument[]>('appendSelection', data),
  removeCompilation: (id: string) => sendChange('removeCompilation', id),
  copyCompilation: (data: { compilationId: string; coverFileName?: string }) =>
    sendChange('copyCompilation', data),
  changeDefaultCompilation: (data: { compilationId: string; isDefault: boolean }) =>
    sendChange('changeDefaultCompilation', data),
  changeCompilationCover: (data: { compilationId: string; coverFileName: string }) =>
    sendChange('changeCompilationCover', data),
}
