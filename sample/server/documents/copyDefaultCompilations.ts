import { omit } from 'es-toolkit'
import { Compilations as controller } from '@/data/controllers/Compilations'
import type { CompilationItemDocument } from '@/data/documents/UserDocuments'
import type { Services } from '../Services'
import { findDefaultCompilations } from './findDefaultCompilations'
import { createDocumentContext } from './createDocumentContext'

/** A new account has them as if it had taken them over: under their ids, so that a link to one opens. */
export async function copyDefaultCompilations(userId: string, services: Services): Promise<void> {
  const own = await createDocumentContext(services.documents, userId)
  for (const { ownerId, context, compilation } of await findDefaultCompilations(services)) {
    if (ownerId === userId) continue
    const items = await context.userRW.getByKeys<CompilationItemDocument>(compilation.items)
    const fields = omit(compilation, ['_rev', 'items', 'wordsCount', 'default', 'sharingUrl', 'sharingId'])
    const taken = { ...fields, isShared: true, authorId: ownerId }
    const selections = items.map((item) => omit(item, ['_id', '_rev']))
    await controller.persistCompilation({ compilation: taken, selections }, own)
  }
}
