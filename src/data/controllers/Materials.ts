/*
 * Passes a list of materials to the controller that stores it, and returns a write result only for
 * categories.
 */
import type { WriteResult } from '@/data/agent/AgentDatabase'
import { CategoriesController } from '@/data/controllers/CategoriesController'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import { UserNotesController } from '@/data/controllers/UserNotesController'
import type { StoredMaterial } from '@/data/documents/UserDocuments'

/**
 * `classId` is set if the materials belong to a study class and not to the book itself.
 */
interface MaterialsUpdate {
  bookId: string
  classId?: string
  materials: { annotations?: StoredMaterial[]; categories?: StoredMaterial[] }
}

/** Saves the user's annotations or categories of a publication. A request contains only one of them. */
export const Materials = {
  async update(
    { bookId, classId, materials }: MaterialsUpdate,
    { userRW }: DocumentContext,
  ): Promise<WriteResult | undefined> {
    const { annotations, categories } = materials
    // An empty list also takes this branch, since an empty array is truthy. If both lists are
    // present, the categories are not saved.
    if (annotations) await UserNotesController.set(userRW, bookId, classId, annotations)
    else if (categories) return CategoriesController.set(userRW, categories, classId || bookId)
    // Reached after annotations are saved, or if the request has neither list.
    return undefined
  },
}
