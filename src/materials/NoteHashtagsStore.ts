import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { ActionStore } from '@/core/readerStore'
import type { StoredHashtag } from '@/data/documents/mergeMaterials'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import type { ChosenHashtag } from '@/materials/notes/noteHashtags'
import {
  createNoteHashtagBuilder,
  type NoteHashtag,
  NoteHashtagMaterial,
} from '@/materials/records/NoteHashtagMaterial'
import { savedMaterials } from '@/materials/saving/savedMaterials'

interface State {
  /** The user's hashtags for all books. Each name occurs only once. */
  allNoteHashtags: NoteHashtag[]
  /**
   * The hashtags that were saved last, with the ids under which they are stored, until the caller clears this list. The
   * application does not need it at present.
   */
  updatedNoteHashtags: NoteHashtagMaterial[]
}

const { read, write } = createFieldAccessors<State>()

function buildHashtag({ name, id, createdAt }: ChosenHashtag): NoteHashtagMaterial {
  const builder = createNoteHashtagBuilder().setName(name)
  return (id ? builder.setId(id).setCreatedAt(createdAt) : builder).build()
}

/** The hashtags that the user adds to notes. */
export const NoteHashtagsStore = {
  state: (): State => ({ allNoteHashtags: [], updatedNoteHashtags: [] }),
  getters: {
    getAllNoteHashtags: read('allNoteHashtags'),
    /** Converts hashtags to records. New ones get an id. */
    getBuildedNoteHashtags:
      (_state: State) =>
      (hashtags: ChosenHashtag[] = []): NoteHashtagMaterial[] =>
        hashtags.map(buildHashtag),
    getUpdatedHashtags: read('updatedNoteHashtags'),
  },
  mutations: {
    setNoteHashtags(state: State, hashtags?: NoteHashtag[]): void {
      state.allNoteHashtags = hashtags ?? []
    },
    setUpdatedNoteHashtags: write('updatedNoteHashtags'),
    clearUpdatedNoteHashtags(state: State): void {
      state.updatedNoteHashtags = []
    },
  },
  actions: {
    async initNoteHashtags(
      store: ActionStore<State>,
      { materials }: { materials: { noteHashtags: StoredHashtag[] } },
    ): Promise<void> {
      const hashtags = materials.noteHashtags as StoredHashtag[] & NoteHashtag[]
      await store.dispatch('NoteHashtagsStore/setNoteHashtags', hashtags)
    },
    /**
     * Adds the hashtags of a note to the user's list, and saves it. Existing hashtags keep their id. Rejects if the
     * list cannot be saved. The save is then repeated later.
     */
    async addNoteHashtagsForUser(
      store: ActionStore<State>,
      { noteHashtags }: { noteHashtags?: ChosenHashtag[] },
    ): Promise<void> {
      if (!noteHashtags?.length) return
      const hashtagsByName = new Map(store.state.allNoteHashtags.map((hashtag) => [hashtag.name, hashtag]))
      const updated: NoteHashtagMaterial[] = []
      for (const built of store.getters['NoteHashtagsStore/getBuildedNoteHashtags'](noteHashtags)) {
        const existing = hashtagsByName.get(built.name)
        const modifiedAt = getTimeAfter(existing?.modifiedAt)
        const hashtag = new NoteHashtagMaterial({ ...(existing ?? built), modifiedAt })
        hashtagsByName.set(built.name, hashtag.createRawMaterial())
        updated.push(hashtag)
      }
      const all = [...hashtagsByName.values()]
      // The store changes before the save. Otherwise, the list of the next note would lack these hashtags, and replace
      // this list if it is not saved yet.
      await store.dispatch('NoteHashtagsStore/setNoteHashtags', all)
      // The key is empty, because the list does not belong to a book.
      await savedMaterials.hashtags.save('', all as (NoteHashtag & StoredHashtag)[])
      await store.dispatch('NoteHashtagsStore/setUpdatedNoteHashtags', updated)
    },
    async setNoteHashtags(store: ActionStore<State>, hashtags: NoteHashtag[]): Promise<void> {
      store.commit('NoteHashtagsStore/setNoteHashtags', hashtags)
    },
    async setUpdatedNoteHashtags(store: ActionStore<State>, hashtags: NoteHashtagMaterial[]): Promise<void> {
      store.commit('NoteHashtagsStore/setUpdatedNoteHashtags', hashtags)
    },
    async clearUpdatedNoteHashtags(store: ActionStore<State>): Promise<void> {
      store.commit('NoteHashtagsStore/clearUpdatedNoteHashtags')
    },
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    NoteHashtagsStore: typeof NoteHashtagsStore
  }
}
