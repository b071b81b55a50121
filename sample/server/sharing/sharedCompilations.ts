import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { pathNames } from '../http/pathNames'
import { RequestFailure } from '../http/RequestFailure'
import type { Services } from '../Services'

/** What its owner lets everybody read: the items stand in it as they were. */
export interface SharedCompilation extends Omit<CompilationDocument, 'items'> {
  items: CompilationItemDocument[]
}

type Documents = Services['documents']

const open = (documents: Documents): PouchDB.Database<SharedCompilation> =>
  documents.database('shared') as PouchDB.Database<SharedCompilation>

export async function findShared(
  documents: Documents,
  id: string,
): Promise<PouchDB.Core.ExistingDocument<SharedCompilation> | undefined> {
  try {
    return await open(documents).get(id)
  } catch {
    return undefined
  }
}

/** Takes the place of the owner's last copy; that of somebody else stays. */
export async function keepShared(documents: Documents, shared: SharedCompilation): Promise<void> {
  const stored = await findShared(documents, shared._id)
  if (stored && stored.authorId !== shared.authorId) return
  const { _rev, ...record } = shared
  await open(documents).put(stored ? { ...record, _rev: stored._rev } : record)
}

/** The shared compilation that the last name of a path stands for. */
export async function sharedAt(path: string, documents: Documents): Promise<SharedCompilation> {
  const id = pathNames(path)
    .at(-1)
    ?.replace(/\.json$/, '')
  const shared = id && (await findShared(documents, id))
  if (!shared) throw new RequestFailure(400, 'Nobody has shared this.')
  const { _rev, ...record } = shared
  return record
}
