import { getLogger } from '@/core/logging/Logger'
import type { AgentConfig } from '@/data/agent/agentConfigBuilder'
import { AgentDatabase } from '@/data/agent/AgentDatabase'
import { createFailure } from '@/data/agent/agentFailures'
import { loadOwner } from '@/data/agent/documentOwner'
import { createAuthorizedFetch, getRemoteUrl } from '@/data/agent/documentServer'
import { ignoreInfoErrors } from '@/data/agent/ignoreInfoErrors'
import { ignoreReplacedRevisions } from '@/data/agent/ignoreReplacedRevisions'
import type { Pouch, PouchStatic } from '@/data/agent/loadPouch'
import { shortenHistories } from '@/data/agent/shortenHistories'
import { tabChannel } from '@/data/agent/tabChannel'
import { ClientNodeContext } from '@/platform/ClientNodeContext'

/** The databases on phones do not accept more keys in one query. */
const MAX_KEYS_ON_PHONES = 999
/** Copies in the database "user" can be this many times older than others before they are loaded again. */
const USER_MAX_AGE_FACTOR = 5

const logger = getLogger('agentStorage')

/** The databases of one owner, on the device and on the document server. */
export class LocalDatabases {
  private readonly databases = new Map<string, AgentDatabase>()
  private readonly remotes = new Map<string, Pouch>()

  constructor(
    private readonly PouchDB: PouchStatic,
    private readonly config: AgentConfig,
  ) {}

  /** `name` is the short name, such as "user_rw". */
  readonly openLocal = (name: string): Pouch => {
    // The name can contain the id of a study class, which must not lead to another database.
    if (/\/|\.\./.test(name)) throw new Error('invalid database name')
    const { adapter } = this.config
    const pouch: Pouch = new this.PouchDB(this.getLocalName(name), { auto_compaction: true, adapter })
    return ignoreReplacedRevisions(pouch)
  }

  getLocalName(name: string): string {
    const { dbPrefix, isGuestMode, guestPostfix } = this.config
    return dbPrefix + name + (isGuestMode ? guestPostfix : '')
  }

  get(name: string): AgentDatabase {
    const database = this.databases.get(name) ?? this.createDatabase(name)
    this.databases.set(name, database)
    return database
  }

  private createDatabase(name: string): AgentDatabase {
    const { dbNames, ownerId, coursePrefix, queryInvalidateInterval } = this.config
    const isUserRW = name === dbNames.userRW
    // The database of a study class is named after its id, for example "course_12".
    const courseId = name.startsWith(coursePrefix) ? name.split('_')[1] : undefined
    const idEnding = isUserRW ? ownerId : courseId
    const maxAgeFactor = name === dbNames.user ? USER_MAX_AGE_FACTOR : 1
    return new AgentDatabase({
      customDbName: name,
      open: () => this.openLocal(name),
      checkOwner: isUserRW ? this.checkOwner : undefined,
      suffix: idEnding ? `_${idEnding}` : '',
      addsSuffix: isUserRW,
      onPut: isUserRW ? (id) => tabChannel.announceChanges(this.getLocalName(name), [id]) : undefined,
      maxKeys: ClientNodeContext.isDevice ? MAX_KEYS_ON_PHONES : undefined,
      server: { open: () => this.openRemote(name), maxAge: queryInvalidateInterval * maxAgeFactor },
    })
  }

  /**
   * Rejects if the database no longer belongs to this owner. They may have signed out in another tab, which deletes the
   * documents.
   */
  private readonly checkOwner = async (pouch: Pouch): Promise<void> => {
    if ((await loadOwner(pouch)) === this.config.ownerId) return
    throw createFailure(500, 'error', 'offline storage is not initialized')
  }

  openRemote(name: string): Pouch {
    const remote =
      this.remotes.get(name) ??
      ignoreInfoErrors(
        shortenHistories(
          new this.PouchDB(getRemoteUrl(this.config, name), {
            skip_setup: true,
            fetch: createAuthorizedFetch(this.config),
          }),
        ),
      )
    this.remotes.set(name, remote)
    return remote
  }

  /** Must be called when the credentials change, because the URLs of the databases on the server depend on them. */
  forgetRemotes(): void {
    this.remotes.clear()
  }

  async destroy(name: string): Promise<void> {
    this.databases.delete(name)
    await this.openLocal(name).destroy()
    logger.trace(`Database destroyed: ${name}`)
  }
}
