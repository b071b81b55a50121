import { getLogger } from '@/core/logging/Logger'
import { LocalStorageKeys } from '@/core/storage/LocalStorageKeys'
import { DatabaseNames, type AgentConfig } from '@/data/agent/agentConfigBuilder'
import type { LocalDatabases } from '@/data/agent/LocalDatabases'
import { mayDatabaseExist } from '@/data/agent/repairDatabase'
import { switchDatabaseOwner } from '@/data/agent/switchDatabaseOwner'

// The keys in local storage of the owner and the edition that last used the databases.
const OWNER_KEY = '_pouch_owner'
const PREFIX_KEY = '_pouch_db_prefix'

const logger = getLogger('agentStorage')

/** Returns the owner that last used the databases, in this tab or another one. */
export const getLastOwner = (): string | null => LocalStorageKeys.getStorageKey(OWNER_KEY)

/** Must be called when `assignDatabases` has finished and the databases are open. */
export function saveLastOwner(owner: string, dbPrefix: string): void {
  LocalStorageKeys.setStorageKey(OWNER_KEY, owner)
  LocalStorageKeys.setStorageKey(PREFIX_KEY, dbPrefix)
}

/**
 * Prepares the databases for this owner. If another owner or another edition of the application has used them, the
 * copies of server documents in them are deleted. `switchDatabaseOwner` decides what happens to the user's documents.
 */
export async function assignDatabases(
  databases: LocalDatabases,
  { dbPrefix, isGuestMode: isGuest }: AgentConfig,
  owner: string,
  closeDatabasesInOtherTabs: (owner: string) => void,
): Promise<void> {
  const isOtherEdition = LocalStorageKeys.getStorageKey(PREFIX_KEY) !== dbPrefix
  // All guests share the same databases.
  const isOtherOwner = !isGuest && LocalStorageKeys.getStorageKey(OWNER_KEY) !== owner
  const isForeign = isOtherEdition || isOtherOwner
  if (isForeign) {
    logger.log('Wrong user or agentConfig.dbPrefix detected. Clearing databases')
    const names: string[] = [DatabaseNames.query, DatabaseNames.user]
    // The public documents are the same for all users of an edition.
    if (isOtherEdition) names.push(DatabaseNames.public)
    else logger.log('Keep public DB data')
    await Promise.all(
      names.map(async (name) => {
        if (await mayDatabaseExist(databases.getLocalName(name))) await databases.destroy(name)
      }),
    )
  }
  await switchDatabaseOwner({
    open: databases.openLocal,
    owner,
    isGuest,
    isForeign,
    closeDatabasesInOtherTabs,
  })
}
