import { isConflict } from '@/data/agent/agentFailures'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import type { DocumentServer } from '../documents/createDocumentServer'
import { parsePathSegments } from '../http/parsePathSegments'
import { HttpError } from '../http/HttpError'

/** The public copy of a compilation. It contains the items themselves, not their ids. */
export interface SharedCopy extends Omit<CompilationDocument, 'items'> {
  items: CompilationItemDocument[]
}

/** Replaces a shared copy that its author has withdrawn. Because of the author id, no other user can reuse the link. */
interface WithdrawnCopy {
  _id: string
  authorId?: string
  isWithdrawn: true
}

type SharedDatabase = PouchDB.Database<SharedCopy | WithdrawnCopy>
type StoredCopy = PouchDB.Core.ExistingDocument<SharedCopy | WithdrawnCopy>

const getSharedDatabase = (documents: DocumentServer): SharedDatabase =>
  documents.getDatabase('shared') as SharedDatabase

async function findStoredCopy(documents: DocumentServer, id: string): Promise<StoredCopy | undefined> {
  try {
    return await getSharedDatabase(documents).get(id)
  } catch {
    return undefined
  }
}

const isWithdrawn = (stored: StoredCopy): stored is PouchDB.Core.ExistingDocument<WithdrawnCopy> =>
  'isWithdrawn' in stored

interface SharingOptions {
  /** Whether the user has imported the compilation from another author. It then has the id of the original. */
  isImported: boolean
  /**
   * Whether the client only updates an existing copy after a change. Otherwise, the user has chosen to share the
   * compilation.
   */
  isRefresh: boolean
}

/**
 * Creates or replaces a shared copy, unless its id belongs to another author. Returns whether there is now a copy with
 * this id that other people can read.
 */
export async function saveSharedCopy(
  documents: DocumentServer,
  shared: SharedCopy,
  { isImported, isRefresh }: SharingOptions,
): Promise<boolean> {
  const stored = await findStoredCopy(documents, shared._id)
  // The author has never shared the compilation. A user who has imported it must not become the author of its copy.
  if (!stored && isImported) return false
  // The link belongs to another author, whose copy stays unchanged.
  if (stored && stored.authorId !== shared.authorId) return !isWithdrawn(stored)
  // The author has withdrawn the copy on another device. An update must not make it public again.
  if (stored && isRefresh && isWithdrawn(stored)) return false
  const { _rev, ...record } = shared
  await getSharedDatabase(documents).put(stored ? { ...record, _rev: stored._rev } : record)
  return true
}

const listSharedIds = async (documents: DocumentServer): Promise<string[]> =>
  (await getSharedDatabase(documents).allDocs()).rows.map(({ id }) => id)

/** Lists the authors of all shared copies, including those that were withdrawn. */
export async function listAuthorIds(documents: DocumentServer): Promise<string[]> {
  const authorIds = new Set<string>()
  // Read one copy at a time, because all of them together may not fit into the memory.
  for (const id of await listSharedIds(documents)) {
    const { authorId } = (await findStoredCopy(documents, id)) ?? {}
    if (authorId) authorIds.add(authorId)
  }
  return [...authorIds]
}

/** Withdraws a shared copy. Returns false if this author has none with this id. */
async function withdrawCopy(documents: DocumentServer, authorId: string, id: string): Promise<boolean> {
  const stored = await findStoredCopy(documents, id)
  if (stored?.authorId !== authorId || isWithdrawn(stored)) return false
  try {
    await getSharedDatabase(documents).put({ _id: id, _rev: stored._rev, authorId, isWithdrawn: true })
    return true
  } catch (error) {
    // Another device of the author has changed the copy in the meantime, so try again.
    if (isConflict(error)) return withdrawCopy(documents, authorId, id)
    throw error
  }
}

/** Withdraws one shared copy of this author, or all of them if there is no id. */
export async function withdrawSharedCopies(
  documents: DocumentServer,
  authorId: string,
  id?: string,
): Promise<void> {
  let isAnyWithdrawn = false
  for (const sharedId of id === undefined ? await listSharedIds(documents) : [id]) {
    const isWithdrawnNow = await withdrawCopy(documents, authorId, sharedId)
    if (isWithdrawnNow) isAnyWithdrawn = true
  }
  // Deletes the earlier revisions, which still contain the text.
  if (isAnyWithdrawn) await getSharedDatabase(documents).compact()
}

const getIdFromPath = (path: string): string | undefined =>
  parsePathSegments(path)
    .at(-1)
    ?.replace(/\.json$/, '')

/**
 * Returns the shared copy whose id is at the end of the path, or undefined if its author has withdrawn it. Throws if
 * there was never a copy with this id.
 */
export async function findSharedCopy(
  path: string,
  documents: DocumentServer,
): Promise<SharedCopy | undefined> {
  const id = getIdFromPath(path)
  const stored = id && (await findStoredCopy(documents, id))
  if (!stored) throw new HttpError(400, 'There is no shared compilation at this URL.')
  if (isWithdrawn(stored)) return undefined
  const { _rev, ...record } = stored
  return record
}
