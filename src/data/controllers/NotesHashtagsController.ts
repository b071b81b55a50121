/*
 * Reads and saves the one hashtag document of a user. Its id depends only on the owner, so all
 * publications and classes share the list. Saving merges the given list with the stored one, and a
 * failed write rejects the call.
 */
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds } from '@/data/documents/documentIds'
import { mergeWithStoredHashtags } from '@/data/documents/mergeMaterials'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import { loadDocument } from '@/data/documents/loadDocument'
import { getStoredList } from '@/data/documents/getStoredList'
import type { NoteHashtagsDocument } from '@/data/documents/UserDocuments'

type Hashtags = NoteHashtagsDocument['noteHashtags']

/** All hashtags that the user has added to notes. */
export const NotesHashtagsController = {
  async get({ userRW, owner }: DocumentContext): Promise<Hashtags> {
    // The document may not exist yet, so the next line has to work with `undefined` as well.
    const document = await loadDocument<NoteHashtagsDocument>(userRW, documentIds.notehashtags(owner))
    return getStoredList(document, document?.noteHashtags)
  },

  /** Keeps stored hashtags that are missing in the list: they come from another device. */
  async set(noteHashtags: Hashtags, { userRW, owner }: DocumentContext): Promise<void> {
    // The merge happens inside the callback, so that it uses the document that `changeDocument` is
    // about to replace. `createdAt` keeps its first value, while `modifiedAt` is derived from the
    // stored time on each save.
    await changeDocument<NoteHashtagsDocument>(userRW, documentIds.notehashtags(owner), (stored) => ({
      type: 'notehashtags',
      noteHashtags: mergeWithStoredHashtags(noteHashtags, getStoredList(stored, stored?.noteHashtags)),
      createdAt: stored?.createdAt ?? Date.now(),
      modifiedAt: getTimeAfter(stored?.modifiedAt),
    }))
  },
}
