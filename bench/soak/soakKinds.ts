import { agentStorage } from '@/data/agent/agentStorage'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import type {
  BookProgressDocument,
  CompilationDocument,
  CompilationItemDocument,
  FavouritePublicationsDocument,
  StoredMaterial,
  StudyClassDocument,
  UserSettingsDocument,
} from '@/data/documents/UserDocuments'
import { RequestService } from '@/data/RequestService'

/** What stands in each entry of one kind. */
export type Entries = Record<string, string>

interface SoakKind {
  /** Nothing where only the newest few, or a sum, are kept: those only have to be the same everywhere. */
  read?: () => Promise<Entries>
  write: (entry: string, value: string) => Promise<void>
  remove?: (entry: string) => Promise<void>
  /** The document whose list is replaced as it is written: what arrives between reading and writing is lost. */
  replaced?: string
}

interface Materials {
  annotations: StoredMaterial[]
  categories: StoredMaterial[]
  bookmarks: StoredMaterial[]
  noteHashtags: StoredMaterial[]
}

const bookId = 'b1'
const userId = 'ann'
const compilationId = 'compilation-soak'

async function ask<T = unknown>(
  method: string,
  controller: string,
  action: string,
  data?: unknown,
): Promise<T> {
  const answer = await RequestService.request<T>(method, controller, action, data)
  if (!answer.ok) throw new Error(`${controller} ${action} was refused`)
  return answer.data as T
}

async function readMaterials(): Promise<Materials> {
  const request = { publicationId: bookId }
  return (await ask<{ materials: Materials }>('get', 'ContentProvider', 'init', request)).materials
}

const toEntries = (records: object[], key: string, value: string): Entries =>
  Object.fromEntries(records.map((record) => [Reflect.get(record, key), Reflect.get(record, value)]))

/** A list of materials that is read, changed and sent as a whole. */
function wholeList(
  name: 'annotations' | 'categories' | 'noteHashtags',
  key: string,
  send: (list: StoredMaterial[]) => Promise<unknown>,
): SoakKind {
  return {
    read: async () => toEntries((await readMaterials())[name], key, 'text'),
    async write(entry, text) {
      const list = (await readMaterials())[name]
      const known = list.find((record) => record[key] === entry)
      const modifiedAt = getTimeAfter(known?.modifiedAt)
      const changed = { id: entry, ...known, [key]: entry, text, modifiedAt }
      await send([...list.filter((record) => record !== known), changed])
    },
  }
}

const sendMaterials = (name: string) => (list: StoredMaterial[]) =>
  ask('post', 'Materials', 'update', { bookId, materials: { [name]: list } })

const readProgress = () =>
  ask<BookProgressDocument | undefined>('get', 'UserProgress', 'getProgress', {
    publicationId: bookId,
    type: 'Book',
  })

async function readItems(): Promise<CompilationItemDocument[]> {
  const all = await ask<CompilationDocument[]>('get', 'Compilations', 'getAllCompilations')
  const selectionsIds = all.find(({ _id }) => _id === compilationId)?.items ?? []
  return ask('get', 'Compilations', 'getSelectionsByIds', { selectionsIds })
}

/** Every kind of document that the device writes. */
export const soakKinds: Record<string, SoakKind> = {
  notes: wholeList('annotations', 'id', sendMaterials('annotations')),
  categories: {
    ...wholeList('categories', 'id', sendMaterials('categories')),
    replaced: `tags-${bookId}`,
  },
  hashtags: {
    ...wholeList('noteHashtags', 'name', (list) => ask('post', 'NotesHashtagsController', 'set', list)),
    replaced: 'notehashtags',
  },
  bookmarks: {
    read: async () => toEntries((await readMaterials()).bookmarks, 'id', 'id'),
    write: (id) =>
      ask('post', 'BookmarksController', 'set', { bookId, materials: { bookmark: { id, createdAt: 1 } } }),
    remove: (bookmarkId) =>
      ask('delete', 'BookmarksController', 'deleteBookmark', { bookId, materials: { bookmarkId } }),
  },
  favourites: {
    async read() {
      const { favouritePubsMap } = await ask<FavouritePublicationsDocument>(
        'get',
        'FavouritePublications',
        'getFavouritePublications',
      )
      return toEntries(Object.values(favouritePubsMap), 'id', 'type')
    },
    write: (id, type) => ask('post', 'FavouritePublications', 'addPublicationToFavourites', { id, type }),
    remove: (id) => ask('post', 'FavouritePublications', 'removePublicationFromFavourites', id),
  },
  progress: {
    read: async () => toEntries((await readProgress())?.ranges ?? [], 'range', 'range'),
    async write(range) {
      const known = await readProgress()
      const added = { range, type: 'reading', date: new Date().toISOString(), wordsCount: 1 }
      await ask('post', 'UserProgress', 'saveProgress', {
        publicationId: bookId,
        type: 'Book',
        progressData: { ...known, ranges: [...(known?.ranges ?? []), added] },
        summaryData: { userId, wordsCount: 1000 },
      })
    },
    replaced: `bookprogress-${bookId}`,
  },
  compilations: {
    read: async () => toEntries(await readItems(), '_id', 'content'),
    async write(_id, content) {
      const isKnown = (await readItems()).some((item) => item._id === _id)
      if (isKnown) {
        const request = { compilationId, selectionData: { _id, content } }
        return ask('post', 'Compilations', 'persistSelection', request)
      }
      await ask('post', 'Compilations', 'appendSelection', { compilationId, selection: { _id, content } })
    },
    remove: (selectionId) => ask('post', 'Compilations', 'removeSelection', { compilationId, selectionId }),
  },
  settings: {
    async read() {
      const [document] = await agentStorage.db.userRW().getAllByPrefix<UserSettingsDocument>('usersettings')
      const groups = Object.entries(document?.userSettings ?? {})
      return Object.fromEntries(groups.map(([group, { text }]) => [group, String(text)]))
    },
    write: (groupName, text) =>
      ask('post', 'UserSettingsController', 'set', { groupName, userSettings: { text } }),
  },
  classes: {
    async read() {
      const documents = await agentStorage.db.userRW().getAllByPrefix<StudyClassDocument>('course')
      return toEntries(documents, 'classId', 'name')
    },
    write: (classId, name) =>
      ask('post', 'StudyClass', 'persist', {
        studyClass: { classId, name, publicationId: bookId, publicationType: 'Book' },
      }),
  },
  recent: {
    write: (publicationId) =>
      ask('post', 'UserPublication', 'update', {
        userPublication: { publicationType: 'Book', publicationId },
      }),
  },
  goals: {
    write: (_entry, value) =>
      ask('post', 'UserProgress', 'updateActivitySettings', {
        userId,
        settings: { goal: value.length, weekdays: [], changedAt: Date.now() },
      }),
  },
}
