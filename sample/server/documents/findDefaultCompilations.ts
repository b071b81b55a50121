import { Compilations as controller } from '@/data/controllers/Compilations'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import type { CompilationDocument } from '@/data/documents/UserDocuments'
import type { Services } from '../Services'
import { createDocumentContext } from './createDocumentContext'

interface DefaultCompilation {
  ownerId: string
  /** The databases of the owner. */
  context: DocumentContext
  compilation: CompilationDocument
}

/**
 * Returns the compilations that administrators show to all users. They have the field `default`. Other users could set
 * this field in their own documents, too, so only the documents of administrators are searched.
 */
export async function findDefaultCompilations({ state, documents }: Services): Promise<DefaultCompilation[]> {
  const administrators = state.accounts.filter(({ adminRole }) => adminRole)
  const compilationsByOwner = await Promise.all(
    administrators.map(async ({ id: ownerId }) => {
      const context = await createDocumentContext(documents, ownerId)
      const compilations = await controller.getAllCompilations(undefined, context)
      return compilations
        .filter((entry) => entry.default)
        .map((compilation) => ({ ownerId, context, compilation }))
    }),
  )
  return compilationsByOwner.flat()
}
