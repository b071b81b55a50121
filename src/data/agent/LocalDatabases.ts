import { getLogger } from '@/core/logging/Logger'
import type { AgentConfig } from '@/data/agent/agentConfigBuilder'
import { AgentDatabase } from '@/data/agent/AgentDatabase'
import { createFailure } from '@/data/agent/agentFailures'
import { loadOwner } from '@/data/agent/documentOwner'
import { createAuthorizedFetch, getRemoteUrl } from '@/data/agent/documentServer'
import { ignoreReplacedRevisions } from '@/data/agent/ignoreReplacedRevisions'
import type { Pouch, PouchStatic } from '@/data/agent/loadPouch'
import { otherTabs } from '@/data/agent/otherTabs'
import { ClientNodeContext } from '@/platform/ClientNodeContext'

const PHONE_KEYS_LIMIT = 999
const USER_FRESHNESS_MULTIPLIER = 5

const logger = getLogger('agentStorage')

/** The databases of one owner, here and on the document server, each opened once. */
export class LocalDatabases {
  private readonly opened = new Map<string, AgentDatabase>()
  private readonly remotes = new Map<string, Pouch>()

  constructor(
    private readonly PouchDB: PouchStatic,
    private readonly config: AgentConfig,
  ) {}

  /** By the short name, such as "user_rw". */
  readonly openLocal = (name: string): Pouch => {
    if (/\/|\.\./.test(name)) throw new Error('invalid database name')
    const { adapter } = this.config
    return ignoreReplacedRevisions(
      new this.PouchDB(this.getLocalName(name), { auto_compaction: true, adapter }),
    )
  }

  getLocalName(name: string): string {
    const { dbPrefix, isGuestMode, guestPostfix } = this.config
    return dbPrefix + name + (isGuestMode ? guestPostfix : '')
  }

  get(name: string): AgentDatabase {
    const database = this.opened.get(name) ?? this.create(name)
    this.opened.set(name, database)
    return database
  }

  private create(name: string): AgentDatabase {
    const { dbNames, ownerId, coursePrefix, queryInvalidateInterval } = this.config
    const isUserRW = name === dbNames.userRW
    const courseId = name.startsWith(coursePrefix) ? name.split('_')[1] : undefined
    const suffixed = isUserRW ? ownerId : courseId
    const multiplier = name === dbNames.user ? USER_FRESHNESS_MULTIPLIER : 1
    return new AgentDatabase({
      customDbName: name,
      open: () => this.openLocal(name),
      checkOwner: isUserRW ? this.verifyOwner : undefined,
      suffix: suffixed ? `_${suffixed}` : '',
      addsSuffix: isUserRW,
      onPut: isUserRW ? (id) => otherTabs.announceChanges(this.getLocalName(name), [id]) : undefined,
      maxKeys: ClientNodeContext.isDevice ? PHONE_KEYS_LIMIT : undefined,
      server: { open: () => this.openRemote(name), maxAge: queryInvalidateInterval * multiplier },
    })
  }

  /** Another tab may have signed out and removed the documents. */
  private readonly verifyOwner = async (pouch: Pouch): Promise<void> => {
    if ((await loadOwner(pouch)) === this.config.ownerId) return
    throw createFailure(500, 'error', 'offline storage is not initialized')
  }

  openRemote(name: string): Pouch {
    const remote =
      this.remotes.get(name) ??
      new this.PouchDB(getRemoteUrl(this.config, name), {
        skip_setup: true,
        fetch: createAuthorizedFetch(this.config),
      })
    this.remotes.set(name, remote)
    return remote
  }

  forgetRemotes(): void {
    this.remotes.clear()
  }

  async destroy(name: string): Promise<void> {
    this.opened.delete(name)
    await this.openLocal(name).destroy()
    logger.trace(`Database destroyed: ${name}`)
  }
}
