import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { Device } from './useDocuments'

interface Materials {
  annotations: StoredMaterial[]
  bookmarks: StoredMaterial[]
}

/** What the reader asks of the documents when it opens the book, and when somebody writes in it. */
export const materials = {
  async read(device: Device, publicationId = 'b1'): Promise<Materials> {
    const { data } = await device.ask<{ materials: Materials }>('get', 'ContentProvider', 'init', {
      publicationId,
    })
    return data?.materials ?? { annotations: [], bookmarks: [] }
  },

  saveNotes: (device: Device, annotations: StoredMaterial[]) =>
    device.ask('post', 'Materials', 'update', { bookId: 'b1', materials: { annotations } }),

  addBookmark: (device: Device, id: string) =>
    device.ask('post', 'BookmarksController', 'set', { bookId: 'b1', materials: { bookmark: { id } } }),

  removeBookmark: (device: Device, bookmarkId: string) =>
    device.ask('delete', 'BookmarksController', 'deleteBookmark', {
      bookId: 'b1',
      materials: { bookmarkId },
    }),
}
