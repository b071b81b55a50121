import { isConflict } from '@/data/agent/agentFailures'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { parsePathSegments } from '../http/parsePathSegments'
import { HttpError } from '../http/HttpError'
import type { Services } from '../Services'

/** What its owner lets everybody read: the items stand in it as they were. */
export interface SharedCompilation extends Omit<CompilationDocument, 'items'> {
  items: CompilationItemDocument[]
}

/** What is left of a copy that was withdrawn: whoever has taken the compilation over cannot fill the old link. */
interface WithdrawnCopy {
  _id: string
  authorId?: string
  isWithdrawn: true
}

type Documents = Services['documents']
type Stored = PouchDB.Core.ExistingDocument<SharedCompilation | WithdrawnCopy>

const open = (documents: Documents): PouchDB.Database<SharedCompilation | WithdrawnCopy> =>
  documents.getDatabase('shared') as PouchDB.Database<SharedCompilation | WithdrawnCopy>

async function findStored(documents: Documents, id: string): Promise<Stored | undefined> {
  try {
    return await open(documents).get(id)
  } catch {
    return undefined
  }
}

const isWithdrawn = (stored: Stored): stored is PouchDB.Core.ExistingDocument<WithdrawnCopy> =>
  'isWithdrawn' in stored

/**
 * Takes the place of the owner's last copy; that of somebody else stays. Gives whether there is one to read: who has
 * taken a compilation over does not become the author of its id, and what was withdrawn comes back only when it is
 * shared anew.
 */
export async function saveSharedCompilation(
  documents: Documents,
  shared: SharedCompilation,
  { isTakenOver, isRefresh }: { isTakenOver: boolean; isRefresh: boolean },
): Promise<boolean> {
  const stored = await findStored(documents, shared._id)
  if (stored && stored.authorId !== shared.authorId) return !isWithdrawn(stored)
  if (stored ? isRefresh && isWithdrawn(stored) : isTakenOver) return false
  const { _rev, ...record } = shared
  await open(documents).put(stored ? { ...record, _rev: stored._rev } : record)
  return true
}

/** They are read one by one: together they may be larger than the memory. */
const listIds = async (documents: Documents): Promise<string[]> =>
  (await open(documents).allDocs()).rows.map(({ id }) => id)

export async function listAuthorIds(documents: Documents): Promise<string[]> {
  const authors = new Set<string>()
  for (const id of await listIds(documents)) {
    const { authorId } = (await findStored(documents, id)) ?? {}
    if (authorId) authors.add(authorId)
  }
  return [...authors]
}

/** Gives whether there was one of this author. */
async function withdrawCopy(documents: Documents, authorId: string, id: string): Promise<boolean> {
  const stored = await findStored(documents, id)
  if (stored?.authorId !== authorId || isWithdrawn(stored)) return false
  try {
    await open(documents).put({ _id: id, _rev: stored._rev, authorId, isWithdrawn: true })
    return true
  } catch (error) {
    // His other device has just changed it.
    if (isConflict(error)) return withdrawCopy(documents, authorId, id)
    throw error
  }
}

/** Takes this copy of its author away, or all that he has shared. Nobody else can. */
export async function withdrawSharedCompilations(
  documents: Documents,
  authorId: string,
  id?: string,
): Promise<void> {
  let isChanged = false
  for (const shared of id === undefined ? await listIds(documents) : [id]) {
    isChanged = (await withdrawCopy(documents, authorId, shared)) || isChanged
  }
  // The revisions before still hold the text.
  if (isChanged) await open(documents).compact()
}

const idAt = (path: string): string | undefined =>
  parsePathSegments(path)
    .at(-1)
    ?.replace(/\.json$/, '')

/** Nothing when its author has withdrawn it. */
export async function findSharedCompilation(
  path: string,
  documents: Documents,
): Promise<SharedCompilation | undefined> {
  const id = idAt(path)
  const stored = id && (await findStored(documents, id))
  if (!stored) throw new HttpError(400, 'This is not shared.')
  if (isWithdrawn(stored)) return undefined
  const { _rev, ...record } = stored
  return record
}
