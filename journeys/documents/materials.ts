/*
 * Wraps the requests for notes and bookmarks so that tests can run them on a given device. The
 * saving functions return the response unchecked, so a test that depends on success has to look at
 * it.
 */
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { Device } from './useDocumentsPage'

interface Materials {
  annotations: StoredMaterial[]
  bookmarks: StoredMaterial[]
}

/** Sends the requests with which the reader loads and saves notes and bookmarks. */
export const materials = {
  // The default is the book to which the functions below save.
  async read(device: Device, publicationId = 'b1'): Promise<Materials> {
    const { data } = await device.request<{ materials: Materials }>('get', 'ContentProvider', 'init', {
      publicationId,
    })
    // A response without data reads as two empty lists, so a failed read looks like a book without
    // materials.
    return data?.materials ?? { annotations: [], bookmarks: [] }
  },

  saveNotes: (device: Device, annotations: StoredMaterial[]) =>
    device.request('post', 'Materials', 'update', { bookId: 'b1', materials: { annotations } }),

  addBookmark: (device: Device, id: string) =>
    device.request('post', 'BookmarksController', 'set', { bookId: 'b1', materials: { bookmark: { id } } }),

  removeBookmark: (device: Device, bookmarkId: string) =>
    device.request('delete', 'BookmarksController', 'deleteBookmark', {
      bookId: 'b1',
      materials: { bookmarkId },
    }),
}
