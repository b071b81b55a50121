/*
 * Maps each kind of user data to functions that read, write and remove its entries as plain
 * strings, so that a caller can treat all kinds alike. Writes and removals go through
 * `sendRequest`, which throws if the answer is not ok. Most reads use it too, but `settings` and
 * `classes` are read directly from the database in the page. Kinds that are stored as a list load
 * it first and then send it back with the change.
 */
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

/** The values of all entries of one kind, by their ids. */
export type EntryValues = Record<string, string>

interface SoakKind {
  /**
   * Returns the stored values. Missing if only the newest entries or a sum are stored: then the test only checks that
   * all devices have the same document.
   */
  read?: () => Promise<EntryValues>
  /**
   * Creates the entry or changes it. Some kinds ignore one of the two arguments, because they have
   * no place to store it.
   */
  write: (entry: string, value: string) => Promise<void>
  /**
   * Missing for kinds whose entries are only added or changed.
   */
  remove?: (entry: string) => Promise<void>
  /** The document whose list is always saved as a whole. Changes that arrive between reading and saving are lost. */
  replacedDocument?: string
}

interface Materials {
  annotations: StoredMaterial[]
  categories: StoredMaterial[]
  bookmarks: StoredMaterial[]
  noteHashtags: StoredMaterial[]
}

const bookId = 'b1'
const userId = 'ann'
/**
 * The compilation with this id must exist before items are written. Until then,
 * `readCompilationItems` asks for an empty list of ids.
 */
const compilationId = 'compilation-soak'

async function sendRequest<T = unknown>(
  method: string,
  controller: string,
  action: string,
  data?: unknown,
): Promise<T> {
  const response = await RequestService.request<T>(method, controller, action, data)
  // `makeChange` passes this error on, so a refused change is not logged as confirmed.
  if (!response.ok) throw new Error(`${controller} ${action} was refused`)
  return response.data as T
}

async function readMaterials(): Promise<Materials> {
  const request = { publicationId: bookId }
  return (await sendRequest<{ materials: Materials }>('get', 'ContentProvider', 'init', request)).materials
}

/**
 * For example, `[{ id: '3', text: 'x' }]` with `id` and `text` becomes `{ 3: 'x' }`. If two
 * records have the same key, the last one wins. Kinds without a value pass the same property
 * twice, so each id maps to itself.
 */
const toEntries = (records: object[], key: string, value: string): EntryValues =>
  Object.fromEntries(records.map((record) => [Reflect.get(record, key), Reflect.get(record, value)]))

/** Creates a `SoakKind` for materials that are stored as one list. Each change loads and saves the whole list. */
function createListKind(
  name: 'annotations' | 'categories' | 'noteHashtags',
  key: string,
  send: (list: StoredMaterial[]) => Promise<unknown>,
): SoakKind {
  return {
    read: async () => toEntries((await readMaterials())[name], key, 'text'),
    async write(entry, text) {
      const list = (await readMaterials())[name]
      const storedRecord = list.find((record) => record[key] === entry)
      const modifiedAt = getTimeAfter(storedRecord?.modifiedAt)
      // The order matters: a stored record keeps its own `id`, and only a new one gets `entry` as
      // its id. This makes a difference for hashtags, which are found by `name`. The properties
      // after the spread replace the stored ones.
      const changed = { id: entry, ...storedRecord, [key]: entry, text, modifiedAt }
      // The changed record moves to the end: changing 2 in the list 1, 2, 3 sends 1, 3, 2. If
      // nothing was stored, the filter keeps the whole list and the new record is added.
      await send([...list.filter((record) => record !== storedRecord), changed])
    },
  }
}

/**
 * Returns the `send` function for `createListKind`. The request contains only the list called
 * `name`, not the other materials.
 */
const sendMaterials = (name: string) => (list: StoredMaterial[]) =>
  sendRequest('post', 'Materials', 'update', { bookId, materials: { [name]: list } })

/**
 * The result can be undefined, so callers fall back to an empty list of ranges.
 */
const readProgress = () =>
  sendRequest<BookProgressDocument | undefined>('get', 'UserProgress', 'getProgress', {
    publicationId: bookId,
    type: 'Book',
  })

/**
 * Needs two requests, because the compilation only lists the ids of its items and their content is
 * loaded separately.
 */
async function readCompilationItems(): Promise<CompilationItemDocument[]> {
  const all = await sendRequest<CompilationDocument[]>('get', 'Compilations', 'getAllCompilations')
  const selectionsIds = all.find(({ _id }) => _id === compilationId)?.items ?? []
  return sendRequest('get', 'Compilations', 'getSelectionsByIds', { selectionsIds })
}

/** All kinds of documents that a device can change. */
export const soakKinds: Record<string, SoakKind> = {
  notes: createListKind('annotations', 'id', sendMaterials('annotations')),
  categories: {
    ...createListKind('categories', 'id', sendMaterials('categories')),
    replacedDocument: `tags-${bookId}`,
  },
  hashtags: {
    ...createListKind('noteHashtags', 'name', (list) =>
      sendRequest('post', 'NotesHashtagsController', 'set', list),
    ),
    replacedDocument: 'notehashtags',
  },
  bookmarks: {
    // A bookmark has no value but its id. The test therefore writes the id as the value too, and
    // the two can be compared.
    read: async () => toEntries((await readMaterials()).bookmarks, 'id', 'id'),
    write: (id) =>
      sendRequest('post', 'BookmarksController', 'set', {
        bookId,
        materials: { bookmark: { id, createdAt: 1 } },
      }),
    remove: (bookmarkId) =>
      sendRequest('delete', 'BookmarksController', 'deleteBookmark', { bookId, materials: { bookmarkId } }),
  },
  favourites: {
    async read() {
      const { favouritePubsMap } = await sendRequest<FavouritePublicationsDocument>(
        'get',
        'FavouritePublications',
        'getFavouritePublications',
      )
      // The written value is stored as the `type` of the favourite, so it is read back from there.
      return toEntries(Object.values(favouritePubsMap), 'id', 'type')
    },
    write: (id, type) =>
      sendRequest('post', 'FavouritePublications', 'addPublicationToFavourites', { id, type }),
    remove: (id) => sendRequest('post', 'FavouritePublications', 'removePublicationFromFavourites', id),
  },
  progress: {
    read: async () => toEntries((await readProgress())?.ranges ?? [], 'range', 'range'),
    // Only adds a range and never replaces one, so writing the same range twice would store it
    // twice. The `value` argument is not needed, because the range is both entry and value.
    async write(range) {
      const storedProgress = await readProgress()
      const added = { range, type: 'reading', date: new Date().toISOString(), wordsCount: 1 }
      await sendRequest('post', 'UserProgress', 'saveProgress', {
        publicationId: bookId,
        type: 'Book',
        progressData: { ...storedProgress, ranges: [...(storedProgress?.ranges ?? []), added] },
        summaryData: { userId, wordsCount: 1000 },
      })
    },
    replacedDocument: `bookprogress-${bookId}`,
  },
  compilations: {
    read: async () => toEntries(await readCompilationItems(), '_id', 'content'),
    async write(_id, content) {
      // Existing and new items need different actions: `persistSelection` changes the content of
      // an item, while `appendSelection` adds one to the compilation.
      const isStored = (await readCompilationItems()).some((item) => item._id === _id)
      if (isStored) {
        const request = { compilationId, selectionData: { _id, content } }
        return sendRequest('post', 'Compilations', 'persistSelection', request)
      }
      await sendRequest('post', 'Compilations', 'appendSelection', {
        compilationId,
        selection: { _id, content },
      })
    },
    remove: (selectionId) =>
      sendRequest('post', 'Compilations', 'removeSelection', { compilationId, selectionId }),
  },
  settings: {
    async read() {
      const [document] = await agentStorage.db.userRW().getAllByPrefix<UserSettingsDocument>('usersettings')
      const groups = Object.entries(document?.userSettings ?? {})
      // `{ 3: { text: 'x' } }` becomes `{ 3: 'x' }`. A group without `text` gives the string
      // "undefined", which does not affect `ChangeLog`, as it only looks up entries that were
      // written. Without a document, the result is empty.
      return Object.fromEntries(groups.map(([group, { text }]) => [group, String(text)]))
    },
    write: (groupName, text) =>
      sendRequest('post', 'UserSettingsController', 'set', { groupName, userSettings: { text } }),
  },
  classes: {
    // Each document is one entry here, whereas `settings` keeps all its entries in a single
    // document.
    async read() {
      const documents = await agentStorage.db.userRW().getAllByPrefix<StudyClassDocument>('course')
      return toEntries(documents, 'classId', 'name')
    },
    write: (classId, name) =>
      sendRequest('post', 'StudyClass', 'persist', {
        studyClass: { classId, name, publicationId: bookId, publicationType: 'Book' },
      }),
  },
  recent: {
    // The entry serves as the publication id, and the value is not sent.
    write: (publicationId) =>
      sendRequest('post', 'UserPublication', 'update', {
        userPublication: { publicationType: 'Book', publicationId },
      }),
  },
  goals: {
    // A goal is a number, so the length of the value is used: "whispered-a12" gives 13. Values of
    // equal length give the same goal, but `changedAt` is set anew for each change.
    write: (_entry, value) =>
      sendRequest('post', 'UserProgress', 'updateActivitySettings', {
        userId,
        settings: { goal: value.length, weekdays: [], changedAt: Date.now() },
      }),
  },
}
