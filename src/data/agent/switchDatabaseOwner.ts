import { DatabaseNames } from '@/data/agent/agentConfigBuilder'
import { loadOwnerDocument, saveOwner } from '@/data/agent/documentOwner'
import type { Pouch } from '@/data/agent/loadPouch'

interface Options {
  /** Opens a database on the device by its short name. */
  open: (name: string) => Pouch
  owner: string
  isGuest: boolean
  /**
   * Whether another user or another edition of the application has used the databases last, according to local storage.
   * If the database itself contains its owner, that is more reliable.
   */
  isForeign: boolean
  /** Makes other tabs close the databases of that owner. */
  closeDatabasesInOtherTabs: (owner: string) => void
}

const isEmpty = async (pouch: Pouch): Promise<boolean> => Number((await pouch.info()).update_seq) === 0

/** Returns the name of the database in which the owner's unsent documents wait until they sign in again. */
export const getUnsentDatabaseName = (owner: string): string => `unsent_${owner}`

const openUnsentDatabase = ({ open }: Options, owner: string): Pouch => open(getUnsentDatabaseName(owner))

/**
 * Copies the owner's unsent documents back. The page may be closed between any two steps. Therefore the copy is
 * deleted last, and the owner is stored as incomplete until then.
 */
async function restoreUnsentDocuments(options: Options, documents: Pouch): Promise<void> {
  const { owner } = options
  await saveOwner(documents, owner, true)
  const unsent = openUnsentDatabase(options, owner)
  if (!(await isEmpty(unsent))) await documents.replicate.from(unsent)
  await saveOwner(documents, owner)
  await unsent.destroy()
}

/**
 * Prepares the database `user_rw` for this owner. Unsent documents of another registered user are moved to a separate
 * database, until that user signs in again. All guests share one database, in which the ids of the documents contain
 * the guest.
 */
export async function switchDatabaseOwner(options: Options): Promise<void> {
  const { open, owner, isGuest, isForeign, closeDatabasesInOtherTabs } = options
  const documents = open(DatabaseNames.userRW)
  const stored = await loadOwnerDocument(documents)
  if (stored?.owner === owner && !stored.isIncomplete) return
  // The documents of earlier guests stay in the database.
  if (isGuest && !isForeign) return saveOwner(documents, owner)

  const isOwn = stored ? stored.owner === owner : !isForeign
  if (!isOwn) {
    // Guests and registered users have separate databases, so the previous owner of a guest's database was also a
    // guest. That guest cannot sign in again, so a copy of their documents would never be used.
    if (stored && !isGuest) {
      closeDatabasesInOtherTabs(stored.owner)
      await documents.replicate.to(openUnsentDatabase(options, stored.owner))
    }
    await documents.destroy()
  }
  const ownDocuments = isOwn ? documents : open(DatabaseNames.userRW)
  return isGuest ? saveOwner(ownDocuments, owner) : restoreUnsentDocuments(options, ownDocuments)
}
