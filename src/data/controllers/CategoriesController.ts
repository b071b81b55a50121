import { getLogger } from '@/core/logging/Logger'
import type { AgentDatabase, WriteResult } from '@/data/agent/AgentDatabase'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds } from '@/data/documents/documentIds'
import { mergeWithStoredMaterials } from '@/data/documents/mergeMaterials'
import { loadOrCreateDocument } from '@/data/documents/loadOrCreateDocument'
import { getStoredList } from '@/data/documents/getStoredList'
import { toWriteResult } from '@/data/documents/toWriteResult'
import type { StoredMaterial, TagsDocument } from '@/data/documents/UserDocuments'

const logger = getLogger('CategoriesController')

/**
 * The annotation categories of a study class or publication. `key` is the id of either. If it is missing, `get` returns
 * an empty list, but `set` rejects: otherwise the caller would believe that the categories are saved.
 */
export const CategoriesController = {
  async get(userRW: AgentDatabase, key?: string): Promise<StoredMaterial[]> {
    if (!key) {
      logger.error(`Couldn't get category by bookId: ${key}`)
      return []
    }
    const created: TagsDocument = { _id: documentIds.tags(key), type: 'tags', values: [] }
    const document = await loadOrCreateDocument(userRW, created)
    return getStoredList(document, document.values)
  },

  /**
   * Keeps stored categories that are missing in `values`: they come from another device. Deleted ones are in `values`,
   * with a mark.
   */
  async set(userRW: AgentDatabase, values: StoredMaterial[], key?: string): Promise<WriteResult> {
    if (!key) throw new Error(`Couldn't set category without bookId: ${key}`)
    const change = (stored?: TagsDocument): Partial<TagsDocument> => ({
      type: 'tags',
      values: mergeWithStoredMaterials(values, getStoredList(stored, stored?.values)),
    })
    return toWriteResult(await changeDocument<TagsDocument>(userRW, documentIds.tags(key), change))
  },
}
