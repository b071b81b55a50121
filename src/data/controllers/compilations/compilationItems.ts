import { omit } from 'es-toolkit'
import { CompilationItemTypes } from '@/core/constants/materials/CompilationItemTypes'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds } from '@/data/documents/documentIds'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import type { CompilationItemDocument } from '@/data/documents/UserDocuments'

export type ItemRecord = Partial<CompilationItemDocument>
type IdentifiedItem = ItemRecord & Pick<CompilationItemDocument, '_id' | 'type'>

/** The items of a compilation: excerpts and section headings. Each item is a document. */
export const compilationItems = {
  /** Adds an id to a new item. With a `key`, the id is the same when the request is repeated. */
  assignId(item: ItemRecord, key?: string): IdentifiedItem {
    const { type = CompilationItemTypes.SELECTION } = item
    const isExcerpt = type === CompilationItemTypes.SELECTION
    const createId = isExcerpt ? documentIds.compilationItem : documentIds.compilationSectionItem
    return { ...item, type, _id: item._id ?? createId(key) }
  },

  save: (
    userRW: AgentDatabase,
    compilationId: string,
    item: IdentifiedItem,
  ): Promise<CompilationItemDocument> =>
    changeDocument<CompilationItemDocument>(userRW, item._id, (stored) => ({
      ...omit(item, ['_rev']),
      compilationId,
      createdAt: item.createdAt ?? stored?.createdAt ?? Date.now(),
      modifiedAt: getTimeAfter(stored?.modifiedAt),
    })),
}
