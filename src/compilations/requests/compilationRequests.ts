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
async function request(action: string, data: unknown): Promise<unknown> {
  const answer = await RequestService.request('post', 'Compilations', action, data)
  if (!answer.ok) throw new Error(`Nobody could ${action}`)
  return answer.data
}

async function requestRecord<T>(action: string, data: unknown): Promise<T> {
  const record = await request(action, data)
  if (!record) throw new Error(`The answer to ${action} is empty`)
  return record as T
}

/** Changes to the documents of compilations, on the device or on the server. Each fails unless it was done. */
export const compilationRequests = {
  persistCompilation: (data: {
    compilation: Partial<CompilationDocument>
    selections?: ItemToStore[]
    knownItems?: readonly string[]
  }) => requestRecord<CompilationDocument>('persistCompilation', data),
  persistSelection: (data: { compilationId: string; selectionData: ItemToStore }) =>
    request('persistSelection', data),
  appendSelection: (data: Addition) => requestRecord<CompilationItemDocument[]>('appendSelection', data),
  removeCompilation: (id: string) => request('removeCompilation', id),
  copyCompilation: (data: { compilationId: string; coverFileName?: string }) =>
    request('copyCompilation', data),
  changeDefaultCompilation: (data: { compilationId: string; isDefault: boolean }) =>
    request('changeDefaultCompilation', data),
  changeCompilationCover: (data: { compilationId: string; coverFileName: string }) =>
    request('changeCompilationCover', data),
}
