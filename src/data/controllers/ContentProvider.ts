import { BookmarksController } from '@/data/controllers/BookmarksController'
import { CategoriesController } from '@/data/controllers/CategoriesController'
import { NotesHashtagsController } from '@/data/controllers/NotesHashtagsController'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import { UserNotesController } from '@/data/controllers/UserNotesController'
import type { StoredMaterial } from '@/data/documents/UserDocuments'

interface ContentRequest {
  publicationId: string
  classId?: string
}

interface ContentProviderResult {
  content: []
  details: Record<string, never>
  materials: {
    annotations: StoredMaterial[]
    categories: StoredMaterial[]
    bookmarks: StoredMaterial[]
    noteHashtags: StoredMaterial[]
    comments: []
    paraSize?: string
    essayTask?: []
    test?: []
  }
  audio: Record<string, never>
}

/**
 * Returns the user's materials of a publication when the reader opens it. The response has the same form as that of the
 * server. Its empty fields are for data that is not on the device.
 */
export const ContentProvider = {
  async init(
    { publicationId, classId }: ContentRequest,
    context: DocumentContext,
  ): Promise<ContentProviderResult> {
    const { userRW } = context
    // A study class has its own annotations and categories. Bookmarks and hashtags are the same in all classes.
    const [annotations, categories, bookmarks, noteHashtags] = await Promise.all([
      UserNotesController.get(userRW, publicationId, classId),
      CategoriesController.get(userRW, classId || publicationId),
      BookmarksController.get(userRW, publicationId),
      NotesHashtagsController.get(context),
    ])
    const classMaterials = classId ? { paraSize: '', essayTask: [] as [], test: [] as [] } : {}
    return {
      content: [],
      details: {},
      materials: { annotations, categories, bookmarks, noteHashtags, comments: [], ...classMaterials },
      audio: {},
    }
  },
}
