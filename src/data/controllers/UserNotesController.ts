import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds } from '@/data/documents/documentIds'
import { mergeWithStoredMaterials } from '@/data/documents/mergeMaterials'
import { loadOrCreateDocument } from '@/data/documents/loadOrCreateDocument'
import { getStoredList } from '@/data/documents/getStoredList'
import type { StoredMaterial, UserNotesDocument } from '@/data/documents/UserDocuments'

const createNotes = (pubId: string, courseId?: string): UserNotesDocument => ({
  _id: documentIds.usernotes(`${pubId}-${courseId || 'userdefault'}`),
  type: 'usernotes',
  content: { pubId, courseId: courseId || false },
  notes: [],
  tags: [],
})

/** The annotations of each publication. Every study class has its own. */
export const UserNotesController = {
  async get(userRW: AgentDatabase, publicationId: string, courseId?: string): Promise<StoredMaterial[]> {
    const document = await loadOrCreateDocument(userRW, createNotes(publicationId, courseId))
    return getStoredList(document, document.notes)
  },

  /**
   * Keeps stored annotations that are missing in the list: they come from another device. Deleted ones are in the list,
   * with a mark.
   */
  async set(
    userRW: AgentDatabase,
    publicationId: string,
    courseId: string | undefined,
    annotations: StoredMaterial[],
  ): Promise<void> {
    const created = createNotes(publicationId, courseId)
    await changeDocument<UserNotesDocument>(userRW, created._id, (stored) => ({
      ...(!stored && created),
      notes: mergeWithStoredMaterials(annotations, getStoredList(stored, stored?.notes)),
    }))
  },
}
