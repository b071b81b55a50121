import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds } from '@/data/documents/documentIds'
import { getChangeTime } from '@/data/documents/mergeMaterials'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import { loadDocument } from '@/data/documents/loadDocument'
import { getStoredList } from '@/data/documents/getStoredList'
import type { BookmarksDocument, StoredMaterial } from '@/data/documents/UserDocuments'

interface BookmarkRequest {
  bookId: string
  materials: { bookmark?: StoredMaterial; bookmarkId?: string }
}

/** The bookmarks of each book, in the order in which they were added. */
export const BookmarksController = {
  async get(userRW: AgentDatabase, bookId: string): Promise<StoredMaterial[]> {
    const document = await loadDocument<BookmarksDocument>(userRW, documentIds.bookmarks(bookId))
    return getStoredList(document, document?.bookmarks).filter(({ isDeleted }) => !isDeleted)
  },

  /** Adds one bookmark to the list. */
  async set({ bookId, materials }: BookmarkRequest, { userRW }: DocumentContext): Promise<void> {
    const { bookmark } = materials
    if (!bookmark) return
    await changeDocument<BookmarksDocument>(userRW, documentIds.bookmarks(bookId), (stored) => ({
      type: 'bookmarks',
      bookmarks: [...getStoredList(stored, stored?.bookmarks), bookmark],
      createdAt: stored?.createdAt ?? Date.now(),
    }))
  },

  /**
   * Only marks the bookmark as deleted. If it was missing from the list, replication would restore it from another
   * device.
   */
  async deleteBookmark({ bookId, materials }: BookmarkRequest, { userRW }: DocumentContext): Promise<void> {
    const { bookmarkId } = materials
    if (!bookmarkId) return
    await changeDocument<BookmarksDocument>(userRW, documentIds.bookmarks(bookId), (stored) => {
      const bookmarks = getStoredList(stored, stored?.bookmarks)
      const bookmark = bookmarks.find(({ id, isDeleted }) => id === bookmarkId && !isDeleted)
      if (!bookmark) return undefined
      const deleted = { ...bookmark, isDeleted: true, modifiedAt: getTimeAfter(getChangeTime(bookmark)) }
      return { bookmarks: bookmarks.with(bookmarks.indexOf(bookmark), deleted) }
    })
  },
}
