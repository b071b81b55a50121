import { omit } from 'es-toolkit'
import { Compilations as controller } from '@/data/controllers/Compilations'
import type { CompilationItemDocument } from '@/data/documents/UserDocuments'
import type { Services } from '../Services'
import { createDocumentContext } from './createDocumentContext'
import { findDefaultCompilations } from './findDefaultCompilations'

/**
 * Adds the default compilations to the documents of a new user as imported compilations. The copies keep their ids,
 * so that a link to a default compilation opens the user's copy.
 */
export async function copyDefaultCompilations(userId: string, services: Services): Promise<void> {
  const userContext = await createDocumentContext(services.documents, userId)
  for (const { ownerId, context, compilation } of await findDefaultCompilations(services)) {
    if (ownerId === userId) continue
    const items = await context.userRW.getByKeys<CompilationItemDocument>(compilation.items)
    const fields = omit(compilation, ['_rev', 'items', 'wordsCount', 'default', 'sharingUrl', 'sharingId'])
    const copy = { ...fields, isShared: true, authorId: ownerId }
    const selections = items.map((item) => omit(item, ['_id', '_rev']))
    await controller.persistCompilation({ compilation: copy, selections }, userContext)
  }
}
