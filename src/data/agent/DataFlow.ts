import { getLogger } from '@/core/logging/Logger'
import type { StoredDocument } from '@/core/StoredDocument'
import { createQueue } from '@/core/utilities/createQueue'
import { addRandomPart } from '@/data/addRandomPart'
import type { AgentConfig } from '@/data/agent/agentConfigBuilder'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { agentEvents } from '@/data/agent/agentEvents'
import { describeFailure } from '@/data/agent/agentFailures'
import { AgentTools } from '@/data/agent/AgentTools'
import { checkDatabaseAvailability, ensureSession, getRemoteUrl } from '@/data/agent/documentServer'
import { isLargeTotal } from '@/data/agent/isLargeTotal'
import type { Pouch } from '@/data/agent/loadPouch'
import { mergeConflicts, mergeUncheckedConflicts } from '@/data/agent/mergeConflicts'
import { tabChannel } from '@/data/agent/tabChannel'
import { scheduleCompletePushes } from '@/data/agent/scheduleCompletePushes'
import { saveSentState } from '@/data/agent/unsentDocuments'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

type Replication = PouchDB.Replication.Sync<StoredDocument>
type Change = PouchDB.Replication.SyncResult<StoredDocument>
export type SyncRecord = PouchDB.Replication.SyncResultComplete<StoredDocument>

/**
 * The result of a run, for both directions. An `Error` if the document server could not be reached or refused the
 * sign-in. Undefined if the replication failed, was stopped, or was not allowed to start.
 */
export type RunResult = SyncRecord | Error | undefined

interface Environment {
  id: string
  config: AgentConfig
  database: AgentDatabase
  openRemote: () => Pouch
  /** Returns the current owner of the databases on the device. Another tab may have changed it. */
  readStoredOwner: () => string | null
}

/** In ms. Most interruptions are short. Each further delay is twice as long, up to `retryInterval`. */
const FIRST_RETRY_DELAY = 1000
/** High, because the first delay is short: when the document server restarts, all devices lose their connection. */
const MAX_RANDOM_SHARE = 1

const logger = getLogger('agentStorage.DataFlow')

/**
 * Returns the same database with another id. PouchDB stores how far a replication has come in checkpoints, which it
 * finds by the ids of both databases. With another id, a replication does not change the checkpoints of the others.
 */
function withOwnCheckpoints(pouch: Pouch): Pouch {
  // The types of PouchDB lack this function.
  const { id } = pouch as Pouch & { id: () => Promise<string> }
  return Object.create(pouch, { id: { value: async () => `${await id.call(pouch)} live` } }) as Pouch
}

/**
 * Replicates one database with the document server, in both directions. Each run first exchanges all changes that
 * exist, and then every new change immediately. Only changes of large totals are sent up to a minute later, by a
 * complete push: see `isLargeTotal`.
 */
export class DataFlow {
  private readonly name: string
  private replication?: Replication
  private latestRun?: Promise<RunResult>
  /** Aborted when a newer run replaces this one, and when the flow is stopped. */
  private runController = new AbortController()
  private retryTimer?: ReturnType<typeof setTimeout>
  private retryDelay = FIRST_RETRY_DELAY
  /** When a run last exchanged all existing changes. Undefined before the first time, and after an error. */
  private syncedSince?: number
  private isOnline = OnlineStatusMonitor.checkIsOnline()

  constructor(private readonly environment: Environment) {
    this.name = environment.database.customDbName
    const remote = AgentTools.safeUrl(getRemoteUrl(environment.config, this.name))
    this.log(`Creating live sync: ${this.name} ${remote} <=> ${environment.database.name}`)
    OnlineStatusMonitor.register({
      id: this.listenerId,
      notifyFn: (isOnline) => this.handleOnlineStatus(isOnline),
    })
    // Starts with a pause: on a full device, the browser closes the database again after the next write.
    environment.database.onReopen = () => this.scheduleRetry(this.runController.signal)
  }

  /** Starts the first run. Resolves when all existing changes have been exchanged, or when this has failed. */
  start(): Promise<RunResult> {
    return this.startRun(true)
  }

  /** Starts another run, which replaces the current one. Resolves like `start`. */
  promiseSync(): Promise<RunResult> {
    return this.startRun(false)
  }

  stop(): void {
    OnlineStatusMonitor.unregister(this.listenerId)
    this.environment.database.onReopen = undefined
    this.latestRun = undefined
    this.endRun()
  }

  private get listenerId(): string {
    return `dataFlow-${this.environment.id}`
  }

  private log(text: string): void {
    logger.log(`[${this.environment.id}] ${text}`)
  }

  /** Sets an attribute of `<body>`, for which journeys can wait. */
  private setStateAttribute(state: 'started' | 'completed' | 'error'): void {
    document.body.setAttribute(`data-sync-${this.name.toLowerCase()}`, state)
  }

  private handleOnlineStatus(isOnline: boolean): void {
    const isOnlineAgain = isOnline && !this.isOnline
    this.isOnline = isOnline
    if (isOnlineAgain) void this.promiseSync()
  }

  private cancelRetry(): void {
    clearTimeout(this.retryTimer)
    this.retryTimer = undefined
  }

  private endRun(): void {
    this.cancelRetry()
    this.runController.abort()
    this.replication?.cancel()
    this.replication = undefined
  }

  private startRun(isFirst: boolean): Promise<RunResult> {
    this.endRun()
    this.runController = new AbortController()
    const { signal } = this.runController
    const run = this.run(isFirst, signal)
    this.latestRun = run
    // If a newer run has replaced this one, the caller gets the result of the newer one.
    return run.then((result) => (signal.aborted ? this.latestRun : result))
  }

  private async run(isFirst: boolean, signal: AbortSignal): Promise<RunResult> {
    const { config, readStoredOwner } = this.environment
    const { user } = config.cred
    const storedOwner = readStoredOwner()
    if (!user || user !== storedOwner) {
      logger.warn(`Attempt to sync ${user} while the documents are those of ${storedOwner}`)
      return undefined
    }
    try {
      if (config._useCookieAuth) await ensureSession(config)
      else await checkDatabaseAvailability(config, this.name)
    } catch (error) {
      logger.warn('dataFlow failed:', describeFailure(error))
      this.scheduleRetry(signal)
      return error as Error
    }
    if (signal.aborted) return undefined
    this.setStateAttribute('started')
    this.log(`Run live sync ${this.name}`)
    return this.exchangeChanges(isFirst, signal)
  }

  /** Exchanges all changes that exist. Live replication then continues in the background. */
  private async exchangeChanges(isFirst: boolean, signal: AbortSignal): Promise<RunResult> {
    const { database } = this.environment
    try {
      // Opens the database again if the browser has closed it. This run continues, so the scheduled one is not needed.
      await database.info()
      if (signal.aborted) return undefined
      this.cancelRetry()
      // The page may have been closed after conflicts had arrived, but before they were merged.
      await mergeUncheckedConflicts(database)
      const record = await this.replicate(signal, database.pouch, {})
      if (signal.aborted) return undefined
      if (record.push) await this.updateSentState({ sequence: Number(record.push.last_seq) })
      this.syncedSince = Date.now()
      // After both events, the store modules load their documents. After the first run, the settings are synced, too.
      if (isFirst) agentEvents.trigger('start_sync_finished', this.name)
      else agentEvents.trigger('on_complete_data')
      void this.replicateLive(signal, record)
      return record
    } catch (error) {
      this.handleReplicationError(error, signal)
      return undefined
    }
  }

  /**
   * Sends and receives new changes immediately, except for large totals. `record` is the result of the complete
   * exchange before it.
   *
   * Its checkpoints are separate from those of the complete exchanges, and are stored only on the device, because no
   * later page needs them. The next page continues after the last complete exchange. So it also sends large totals that
   * were still waiting when this page was closed.
   */
  private async replicateLive(signal: AbortSignal, record: SyncRecord): Promise<void> {
    const scheduleCompletePush = scheduleCompletePushes(() => this.pushEverything(signal), signal)
    const filter = (document: StoredDocument): boolean => {
      scheduleCompletePush()
      return !isLargeTotal(document)
    }
    try {
      await this.replicate(signal, withOwnCheckpoints(this.environment.database.pouch), {
        live: true,
        push: { since: record.push?.last_seq, checkpoint: 'source', filter },
        pull: { since: record.pull?.last_seq, checkpoint: 'target' },
      })
      // Live replication waits for new changes. PouchDB ends it without an error if one of the databases was deleted.
      if (!signal.aborted) this.setStateAttribute('completed')
    } catch (error) {
      this.handleReplicationError(error, signal)
    }
  }

  /** Sends all changes that the server lacks, and remembers that it has them. */
  private async pushEverything(signal: AbortSignal): Promise<void> {
    const { database, openRemote } = this.environment
    const push = database.pouch.replicate.to<StoredDocument>(openRemote())
    const cancel = (): void => push.cancel()
    signal.addEventListener('abort', cancel)
    void push.on('change', (change) => agentEvents.trigger('update_sent', change, this.name))
    void push.on('denied', (denied) => this.handleRefusal(denied))
    try {
      const { last_seq: sequence } = await push
      if (!signal.aborted) await this.updateSentState({ sequence: Number(sequence) })
    } catch (error) {
      this.handleReplicationError(error, signal)
    } finally {
      signal.removeEventListener('abort', cancel)
    }
  }

  private handleReplicationError(error: unknown, signal: AbortSignal): void {
    if (signal.aborted) return
    const { status } = (error as { result?: { status?: string } }).result ?? {}
    if (status !== 'aborting') {
      logger.error('Get error on start sync error:', describeFailure(error), { sendError: true })
    }
    this.setStateAttribute('error')
    this.scheduleRetry(signal)
  }

  private scheduleRetry(signal: AbortSignal): void {
    // A lost connection can end both the live replication and a complete push. That counts as one failure.
    if (signal.aborted || this.retryTimer) return
    // Starts with the shortest delay again, but only if the last connection was stable for longer than the current
    // delay.
    const wasStable = this.syncedSince !== undefined && Date.now() - this.syncedSince > this.retryDelay
    if (wasStable) this.retryDelay = FIRST_RETRY_DELAY
    this.syncedSince = undefined
    const { retryInterval } = this.environment.config
    const delay = Math.min(this.retryDelay, retryInterval)
    this.retryDelay = delay * 2
    this.retryTimer = setTimeout(
      () => {
        this.retryTimer = undefined
        void this.promiseSync()
      },
      Math.min(addRandomPart(delay, MAX_RANDOM_SHARE), retryInterval),
    )
  }

  /** Resolves when the replication has ended, and the changes that have arrived are merged and reported. */
  private async replicate(
    signal: AbortSignal,
    pouch: Pouch,
    options: PouchDB.Replication.SyncOptions,
  ): Promise<SyncRecord> {
    if (signal.aborted) throw new Error('A newer run has replaced this one')
    const replication: Replication = pouch.sync<StoredDocument>(this.environment.openRemote(), options)
    this.replication = replication
    void replication.on('denied', (denied) => this.handleRefusal(denied))
    const runInTurn = createQueue()
    const record = await this.waitForEnd(replication, (change) =>
      runInTurn(() => this.handleReceivedChange(change)),
    )
    // Waits until the changes that have arrived are merged and reported.
    await runInTurn(() => undefined)
    return record
  }

  /** Saves which changes the document server has, so that a sign-out can keep the others on the device. */
  private async updateSentState(state: Parameters<typeof saveSentState>[1]): Promise<void> {
    await saveSentState(this.environment.database.pouch, state).catch((error) =>
      logger.warn('Could not save which changes were sent:', describeFailure(error)),
    )
  }

  private handleRefusal(denied: unknown): void {
    logger.warn('denied', this.name, describeFailure(denied))
    void this.updateSentState({ isRefused: true })
  }

  /**
   * Resolves when the replication has ended. Rejects if it or `handleReceived` has failed. The replication itself is a
   * promise, too, but it would not reject after an error in `handleReceived`.
   */
  private waitForEnd(
    replication: Replication,
    handleReceived: (change: Change) => Promise<void>,
  ): Promise<SyncRecord> {
    return new Promise((resolve, reject) => {
      void replication.on('complete', resolve)
      void replication.on('error', reject)
      void replication.on('change', (change) => {
        if (change.direction === 'push') agentEvents.trigger('update_sent', change.change, this.name)
        else handleReceived(change).catch(reject)
        if (!change.change.ok) logger.warn(`[${this.environment.id}] Sync ${change.direction} error occurred`)
      })
    })
  }

  /**
   * Merges conflicts, then reports the documents that arrived. If another device has deleted a document that was
   * changed on this one, the change wins, and the document is not reported as deleted.
   */
  private async handleReceivedChange({ change }: Change): Promise<void> {
    const ids = new Set(change.docs.map(({ _id }) => _id))
    const docs = await mergeConflicts(this.environment.database, [...ids])
    docs.forEach(({ _id }) => ids.delete(_id))
    const deletedDocs = change.docs.filter(({ _id }) => ids.has(_id))
    agentEvents.trigger('update_received', { ...change, docs: [...docs, ...deletedDocs] }, this.name)
    tabChannel.announceChanges(
      this.environment.database.name,
      change.docs.map(({ _id }) => _id),
    )
  }
}
