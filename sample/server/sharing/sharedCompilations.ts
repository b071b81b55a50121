import { isConflict } from '@/data/agent/agentFailures'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import type { DocumentServer } from '../documents/createDocumentServer'
import { parsePathSegments } from '../http/parsePathSegments'
import { HttpError } from '../http/HttpError'

/** The copy of a compilation that everyone can read. It contains the excerpts themselves, not their ids. */
export interface SharedCompilation extends Omit<CompilationDocument, 'items'> {
  items: CompilationItemDocument[]
}

/** Replaces a shared compilation that was withdrawn. Because of its author id, nobody else can use the link. */
interface WithdrawnCompilation {
  _id: string
  authorId?: string
  isWithdrawn: true
}

type SharedDatabase = PouchDB.Database<SharedCompilation | WithdrawnCompilation>
type StoredCompilation = PouchDB.Core.ExistingDocument<SharedCompilation | WithdrawnCompilation>

const getDatabase = (documents: DocumentServer): SharedDatabase =>
  documents.getDatabase('shared') as SharedDatabase

async function findStored(documents: DocumentServer, id: string): Promise<StoredCompilation | undefined> {
  try {
    return await getDatabase(documents).get(id)
  } catch {
    return undefined
  }
}

const isWithdrawn = (
  stored: StoredCompilation,
): stored is PouchDB.Core.ExistingDocument<WithdrawnCompilation> => 'isWithdrawn' in stored

interface SharingOptions {
  /** Whether the user has copied the compilation from another author. The copy has the same id. */
  isCopied: boolean
  /** Whether the client only updates a compilation that it believes to be shared. */
  isRefresh: boolean
}

/**
 * Creates or replaces the shared copy of a compilation. The copy of another author stays as it is. Returns whether people
 * can read a copy under this id.
 */
export async function saveSharedCompilation(
  documents: DocumentServer,
  shared: SharedCompilation,
  { isCopied, isRefresh }: SharingOptions,
): Promise<boolean> {
  const stored = await findStored(documents, shared._id)
  // Otherwise, this user would become the author of an id that belongs to another user.
  if (!stored && isCopied) return false
  if (stored && stored.authorId !== shared.authorId) return !isWithdrawn(stored)
  // The author has withdrawn the compilation on another device. Only sharing it explicitly makes it public again.
  if (stored && isRefresh && isWithdrawn(stored)) return false
  const { _rev, ...record } = shared
  await getDatabase(documents).put(stored ? { ...record, _rev: stored._rev } : record)
  return true
}

const listIds = async (documents: DocumentServer): Promise<string[]> =>
  (await getDatabase(documents).allDocs()).rows.map(({ id }) => id)

export async function listAuthorIds(documents: DocumentServer): Promise<string[]> {
  const authorIds = new Set<string>()
  // Read one compilation at a time, because all of them together may not fit into the memory.
  for (const id of await listIds(documents)) {
    const { authorId } = (await findStored(documents, id)) ?? {}
    if (authorId) authorIds.add(authorId)
  }
  return [...authorIds]
}

/** Returns false if there is no such compilation by this author. */
async function withdrawCompilation(
  documents: DocumentServer,
  authorId: string,
  id: string,
): Promise<boolean> {
  const stored = await findStored(documents, id)
  if (stored?.authorId !== authorId || isWithdrawn(stored)) return false
  try {
    await getDatabase(documents).put({ _id: id, _rev: stored._rev, authorId, isWithdrawn: true })
    return true
  } catch (error) {
    // Another device of the author has just changed it.
    if (isConflict(error)) return withdrawCompilation(documents, authorId, id)
    throw error
  }
}

/** Stops sharing one compilation of this author, or all of them if there is no id. */
export async function withdrawSharedCompilations(
  documents: DocumentServer,
  authorId: string,
  id?: string,
): Promise<void> {
  let isAnyWithdrawn = false
  for (const sharedId of id === undefined ? await listIds(documents) : [id]) {
    if (await withdrawCompilation(documents, authorId, sharedId)) isAnyWithdrawn = true
  }
  // Deletes the earlier revisions, which still contain the text.
  if (isAnyWithdrawn) await getDatabase(documents).compact()
}

const getIdFromPath = (path: string): string | undefined =>
  parsePathSegments(path)
    .at(-1)
    ?.replace(/\.json$/, '')

/** Returns undefined if the author has withdrawn the compilation. Throws if it was never shared. */
export async function findSharedCompilation(
  path: string,
  documents: DocumentServer,
): Promise<SharedCompilation | undefined> {
  const id = getIdFromPath(path)
  const stored = id && (await findStored(documents, id))
  if (!stored) throw new HttpError(400, 'There is no shared compilation at this URL.')
  if (isWithdrawn(stored)) return undefined
  const { _rev, ...record } = stored
  return record
}
