import { getLogger } from '@/core/logging/Logger'
import type { StoredDocument } from '@/core/StoredDocument'
import { createQueue } from '@/core/utilities/createQueue'
import type { AgentConfig } from '@/data/agent/agentConfigBuilder'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { agentEvents } from '@/data/agent/agentEvents'
import { describeFailure } from '@/data/agent/agentFailures'
import { AgentTools } from '@/data/agent/AgentTools'
import { ensureSession, checkDatabaseAvailability, getRemoteUrl } from '@/data/agent/documentServer'
import { mergeConflicts } from '@/data/agent/mergeConflicts'
import type { Pouch } from '@/data/agent/loadPouch'
import { otherTabs } from '@/data/agent/otherTabs'
import { saveSentState } from '@/data/agent/unsentDocuments'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

type Replication = PouchDB.Replication.Sync<StoredDocument>
type Change = PouchDB.Replication.SyncResult<StoredDocument>
export type SyncRecord = PouchDB.Replication.SyncResultComplete<StoredDocument>

/** What both directions did; a failure from before the replication; or nothing, when that failed. */
export type RunResult = SyncRecord | Error | undefined

/** What the types of the replication leave out. */
interface PushingReplication {
  push: { on(event: 'checkpoint', listener: (state: { checkpoint?: number }) => void): void }
}

interface Environment {
  id: string
  config: AgentConfig
  database: AgentDatabase
  openRemote: () => Pouch
  /** Whose the local databases are now; another tab may have changed that. */
  readStoredOwner: () => string | null
}

/** In ms. Most interruptions are short; each further try waits twice as long, up to the interval of the settings. */
const FIRST_PAUSE = 1000

const logger = getLogger('agentStorage.DataFlow')

/** Keeps one database in step with the document server: both ways until done, then live. */
export class DataFlow {
  private readonly name: string
  private replication?: Replication
  private latest?: Promise<RunResult>
  /** Aborted when a newer run takes over, or the flow is stopped. */
  private running = new AbortController()
  private retryTimer?: ReturnType<typeof setTimeout>
  private pause = FIRST_PAUSE
  private inStepSince = Infinity
  private isOnline = OnlineStatusMonitor.checkIsOnline()

  constructor(private readonly environment: Environment) {
    this.name = environment.database.customDbName
    const remote = AgentTools.safeUrl(getRemoteUrl(environment.config, this.name))
    this.log(`Creating live sync: ${this.name} ${remote} <=> ${environment.database.name}`)
    OnlineStatusMonitor.register({
      id: this.listenerId,
      notifyFn: (isOnline) => this.followNetwork(isOnline),
    })
  }

  start(): Promise<RunResult> {
    return this.begin(true)
  }

  promiseSync(): Promise<RunResult> {
    return this.begin(false)
  }

  stop(): void {
    OnlineStatusMonitor.unregister(this.listenerId)
    this.latest = undefined
    this.endRun()
  }

  private get listenerId(): string {
    return `dataFlow-${this.environment.id}`
  }

  private log(text: string): void {
    logger.log(`[${this.environment.id}] ${text}`)
  }

  private showState(state: 'started' | 'completed' | 'error'): void {
    document.body.setAttribute(`data-sync-${this.name.toLowerCase()}`, state)
  }

  private followNetwork(isOnline: boolean): void {
    const isBack = isOnline && !this.isOnline
    this.isOnline = isOnline
    if (isBack) void this.promiseSync()
  }

  private endRun(): void {
    clearTimeout(this.retryTimer)
    this.running.abort()
    this.replication?.cancel()
    this.replication = undefined
  }

  private begin(isFirst: boolean): Promise<RunResult> {
    this.endRun()
    this.running = new AbortController()
    const { signal } = this.running
    const run = this.run(isFirst, signal)
    this.latest = run
    // Whoever waits for a run that was replaced gets what the newer one brings.
    return run.then((result) => (signal.aborted ? this.latest : result))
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
      this.retryLater(signal)
      return error as Error
    }
    if (signal.aborted) return undefined
    this.showState('started')
    this.log(`Run live sync ${this.name}`)
    return this.catchUp(isFirst, signal)
  }

  private async catchUp(isFirst: boolean, signal: AbortSignal): Promise<RunResult> {
    const { database } = this.environment
    try {
      // Opens it again when the browser has closed it.
      await database.info()
      // What arrived just before the page was closed has not been looked at.
      await mergeConflicts(database)
      const record = await this.replicate(signal, false)
      if (signal.aborted) return undefined
      this.inStepSince = Date.now()
      if (isFirst) agentEvents.trigger('start_sync_finished', this.name)
      else agentEvents.trigger('on_complete_data')
      void this.stayLive(signal)
      return record
    } catch (error) {
      this.fail(error, signal)
      return undefined
    }
  }

  private async stayLive(signal: AbortSignal): Promise<void> {
    try {
      await this.replicate(signal, true)
      if (!signal.aborted) this.showState('completed')
    } catch (error) {
      this.fail(error, signal)
    }
  }

  private fail(error: unknown, signal: AbortSignal): void {
    if (signal.aborted) return
    const { status } = (error as { result?: { status?: string } }).result ?? {}
    if (status !== 'aborting')
      logger.error('Get error on start sync error:', describeFailure(error), { sendError: true })
    this.showState('error')
    this.retryLater(signal)
  }

  private retryLater(signal: AbortSignal): void {
    if (signal.aborted) return
    clearTimeout(this.retryTimer)
    // A connection that always breaks at once is no better than none.
    if (Date.now() - this.inStepSince > this.pause) this.pause = FIRST_PAUSE
    this.inStepSince = Infinity
    const pause = Math.min(this.pause, this.environment.config.retryInterval)
    this.pause = pause * 2
    this.retryTimer = setTimeout(() => void this.promiseSync(), pause)
  }

  private async replicate(signal: AbortSignal, live: boolean): Promise<SyncRecord> {
    if (signal.aborted) throw new Error('replaced by a newer run')
    const { database, openRemote } = this.environment
    const replication: Replication = database.pouch.sync<StoredDocument>(openRemote(), { live })
    this.replication = replication
    const inTurn = createQueue()
    const note = (news: Parameters<typeof saveSentState>[1]): void =>
      void inTurn(() => saveSentState(database.pouch, news)).catch((error) =>
        logger.warn('what was sent is not noted:', describeFailure(error)),
      )
    void replication.on('denied', (denied) => {
      logger.warn('denied', this.name, describeFailure(denied))
      note({ isRefused: true })
    })
    ;(replication as Replication & PushingReplication).push.on('checkpoint', ({ checkpoint }) => {
      if (checkpoint !== undefined) note({ sequence: checkpoint })
    })
    // The replication is itself a promise; waiting for it twice would wait for its end only.
    const record = await new Promise<SyncRecord>((resolve, reject) => {
      void replication.on('complete', resolve)
      void replication.on('error', reject)
      void replication.on('change', (change) => {
        if (change.direction === 'push') agentEvents.trigger('update_sent', change.change, this.name)
        else inTurn(() => this.receive(change)).catch(reject)
        if (!change.change.ok) logger.warn(`[${this.environment.id}] Sync ${change.direction} error occurred`)
      })
    })
    if (!live && record.push) note({ sequence: Number(record.push.last_seq) })
    await inTurn(() => undefined)
    return record
  }

  /** What was removed elsewhere and changed here stands, and is no removal. */
  private async receive({ change }: Change): Promise<void> {
    const ids = new Set(change.docs.map(({ _id }) => _id))
    const docs = await mergeConflicts(this.environment.database, [...ids])
    docs.forEach(({ _id }) => ids.delete(_id))
    const removed = change.docs.filter(({ _id }) => ids.has(_id))
    agentEvents.trigger('update_received', { ...change, docs: [...docs, ...removed] }, this.name)
    otherTabs.announceChanges(
      this.environment.database.name,
      change.docs.map(({ _id }) => _id),
    )
  }
}
