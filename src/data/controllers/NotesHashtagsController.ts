import type { DocumentPlace } from '@/data/controllers/OfflineHandler'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds } from '@/data/documents/documentIds'
import { joinHashtags } from '@/data/documents/joinMaterials'
import { laterThan } from '@/data/documents/laterThan'
import { readDocument } from '@/data/documents/readDocument'
import { storedList } from '@/data/documents/storedList'
import type { NoteHashtagsDocument } from '@/data/documents/UserDocuments'

type Hashtags = NoteHashtagsDocument['noteHashtags']

/** All hashtags that the user has given to notes. */
export const NotesHashtagsController = {
  async get({ userRW, owner }: DocumentPlace): Promise<Hashtags> {
    const document = await readDocument<NoteHashtagsDocument>(userRW, documentIds.notehashtags(owner))
    return storedList(document, document?.noteHashtags)
  },

  /** One that is missing here was added elsewhere meanwhile, and stays. */
  async set(noteHashtags: Hashtags, { userRW, owner }: DocumentPlace): Promise<void> {
    await changeDocument<NoteHashtagsDocument>(userRW, documentIds.notehashtags(owner), (stored) => ({
      type: 'notehashtags',
      noteHashtags: joinHashtags(noteHashtags, storedList(stored, stored?.noteHashtags), false),
      createdAt: stored?.createdAt ?? Date.now(),
      modifiedAt: laterThan(stored?.modifiedAt),
    }))
  },
}
