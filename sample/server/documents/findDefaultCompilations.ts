import { Compilations as controller } from '@/data/controllers/Compilations'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import type { CompilationDocument } from '@/data/documents/UserDocuments'
import type { Services } from '../Services'
import { createDocumentContext } from './createDocumentContext'

interface DefaultCompilation {
  ownerId: string
  context: DocumentContext
  compilation: CompilationDocument
}

/** Anybody can write the mark into his own documents, so only those of administrators count. */
export async function findDefaultCompilations({ state, documents }: Services): Promise<DefaultCompilation[]> {
  const administrators = state.accounts.filter(({ adminRole }) => adminRole)
  const found = await Promise.all(
    administrators.map(async ({ id: ownerId }) => {
      const context = await createDocumentContext(documents, ownerId)
      const compilations = await controller.getAllCompilations(undefined, context)
      return compilations
        .filter((entry) => entry.default)
        .map((compilation) => ({ ownerId, context, compilation }))
    }),
  )
  return found.flat()
}
