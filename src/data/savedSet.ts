import { store } from '@/core/rootStore'
import { getLogger } from '@/core/logging/Logger'
import { createQueue } from '@/core/utilities/createQueue'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { agentService } from '@/data/agent/agentService'
import type { WaitingStates } from '@/data/waitingStates'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

export interface SetSource<T> {
  /** Rejects when it failed. */
  load(key: string): Promise<T>
  /** Rejects unless the set is stored. */
  save(key: string, set: T): Promise<void>
  merge(stored: T, mine: T): T
  /** Others store it too, without the documents that join it: it is read anew before each save. */
  reloadBeforeSave?: boolean
  /** Whoever asks for the save waits for it, and tells himself when it fails. */
  callerShowsErrors?: boolean
  /**
   * For what the device itself cannot store: what is not saved yet waits here, also when the page is closed. It then
   * counts as saved while there is no network.
   */
  waitingStates?: WaitingStates
}

export interface SavedSet<T> {
  /** What is stored, joined with what is still unsaved. */
  load(key: string): Promise<T>
  /** Settles when this state or a newer one is stored, or has failed. */
  save(key: string, set: T): Promise<void>
  /** Settles as soon as it waits on the device, from where it goes also when the page is closed. */
  saveInBackground(key: string, set: T): Promise<void>
  /**
   * For a set that changes often: this state or a newer one goes at the latest after the pause, in ms. Settles as soon as
   * it waits on the device, for a source that has a place there.
   */
  saveWithin(key: string, set: T, pause: number): Promise<void>
  /** Whether nothing is left unsaved, after one more try. */
  flush(key: string): Promise<boolean>
  /** Forgets what waits under this key: an edit that was given up. What is being sent arrives all the same. */
  discard(key: string): void
}

const RETRY_PAUSE = 60000
/** In ms; whoever signs out waits no longer for a server that keeps silent. */
const LONGEST_SETTLING = 5000

const logger = getLogger('savedSet')
let setCount = 0
/** One message for all sets that cannot be saved, until one can. */
let isOutageShown = false

function showOutage(): void {
  if (isOutageShown) return
  isOutageShown = true
  void store.dispatch('ManagePopupStore/openSystemExceptionToaster')
}

const ignore = (): void => undefined

interface Unsaved<T> {
  set: T
  /** That of the state on the device. */
  mark?: string
}

/**
 * The saves of one key: one request at a time, and meanwhile only the newest state waits.
 * What its owner could not save stays with him: it never goes into the documents of another one.
 */
class KeySaver<T> {
  private isLoaded = false
  private unsaved?: Unsaved<T>
  private keeping: Promise<void> = Promise.resolve()
  private readonly inTurn = createQueue()
  private next?: Promise<void>
  private retryTimer?: ReturnType<typeof setTimeout>
  private pauseTimer?: ReturnType<typeof setTimeout>

  constructor(
    private readonly source: SetSource<T>,
    readonly key: string,
    private owner = agentService.getOwner(),
  ) {}

  /** A set that is read while an older one is on its way would bring back what was there before. */
  load(): Promise<T> {
    return this.inTurn(() => this.read())
  }

  save(set: T): Promise<void> {
    this.change(set)
    return this.send()
  }

  async keep(set: T): Promise<void> {
    this.change(set)
    this.retry()
    await this.keeping
  }

  saveWithin(set: T, pause: number): Promise<void> {
    this.change(set)
    this.pauseTimer ??= setTimeout(() => this.retry(), pause)
    return this.keeping
  }

  /** Whether nothing is left unsaved, after one more try. */
  async settle(): Promise<boolean> {
    await (this.unsaved ? this.send() : this.inTurn(ignore)).catch(ignore)
    return this.unsaved === undefined
  }

  withdraw(): void {
    const { unsaved } = this
    this.unsaved = undefined
    this.stopTimers()
    if (unsaved) void this.keeping.then(() => this.dropWaiting(unsaved))
  }

  retry(): void {
    if (this.unsaved) this.resume()
  }

  /** Also what an earlier page has left. */
  resume(): void {
    this.send().catch(ignore)
  }

  /** What was typed before anybody was known belongs to whoever came first. */
  isOwn(): boolean {
    this.owner ||= agentService.getOwner()
    return this.owner === agentService.getOwner()
  }

  private checkOwner(): void {
    if (!this.isOwn()) throw new Error('The owner of these documents has signed out')
  }

  private change(set: T): void {
    const { waitingStates: waiting, merge: join } = this.source
    // As on the device, which may have no room for it.
    this.unsaved = { set: waiting && this.unsaved ? join(this.unsaved.set, set) : set }
    this.keeping = this.putAside(this.unsaved)
  }

  /** On a full device it waits in this page alone. */
  private async putAside(unsaved: Unsaved<T>): Promise<void> {
    const { waitingStates: waiting, merge: join } = this.source
    if (!waiting || !this.isOwn() || !this.owner) return
    try {
      const kept = await waiting.put(this.owner, this.key, unsaved.set, join)
      // What another tab has put there is not joined yet with what is stored.
      if (kept.set !== unsaved.set) this.isLoaded = false
      Object.assign(unsaved, kept)
    } catch (error) {
      logger.warn(`A change of ${this.key} does not outlive this page: ${error}`)
    }
  }

  /** The state on the device is that of all tabs. One that is there no more was sent by another tab. */
  private async takeWaiting(): Promise<void> {
    const { waitingStates: waiting, merge: join } = this.source
    if (!waiting || !this.owner) return
    const before = this.unsaved
    await this.keeping
    const found = await waiting.read<T>(this.owner, this.key).catch(() => before)
    if (this.unsaved !== before) return this.takeWaiting()
    if (found?.mark === before?.mark) return
    // What another page has put there is not joined yet with what is stored.
    this.isLoaded = false
    this.unsaved = found && before && !before.mark ? { ...found, set: join(found.set, before.set) } : found
  }

  private async dropWaiting({ mark }: Unsaved<T>): Promise<void> {
    if (!mark || !this.owner) return
    await this.source.waitingStates?.remove(this.owner, this.key, mark).catch(ignore)
  }

  private async read(): Promise<T> {
    this.checkOwner()
    await this.takeWaiting()
    const stored = await this.source.load(this.key)
    this.isLoaded = true
    if (!this.unsaved) return stored
    this.unsaved = { ...this.unsaved, set: this.source.merge(stored, this.unsaved.set) }
    return this.unsaved.set
  }

  private send(): Promise<void> {
    this.next ??= this.inTurn(() => {
      this.next = undefined
      const { waitingStates: waiting } = this.source
      const sendNewest = (): Promise<void> => this.sendNewest()
      return waiting && this.owner ? waiting.runInOneTab(this.owner, this.key, sendNewest) : sendNewest()
    })
    return this.next
  }

  private stopTimers(): void {
    clearTimeout(this.retryTimer)
    clearTimeout(this.pauseTimer)
    this.pauseTimer = undefined
  }

  private async sendNewest(): Promise<void> {
    this.stopTimers()
    try {
      this.checkOwner()
      await this.takeWaiting()
      if (this.unsaved && (this.source.reloadBeforeSave || !this.isLoaded)) await this.read()
      const sent = this.unsaved
      if (!sent) return
      this.checkOwner()
      await this.source.save(this.key, sent.set)
      if (this.unsaved === sent) this.unsaved = undefined
      await this.dropWaiting(sent)
      isOutageShown = false
    } catch (error) {
      this.retryTimer = setTimeout(() => this.retry(), RETRY_PAUSE)
      const isOffline = !OnlineStatusMonitor.checkIsOnline()
      const isWaiting = this.unsaved?.mark !== undefined
      if (isWaiting && isOffline) return
      // A guest has a session, and documents to save in, only with the network: nothing is wrong until then.
      const isExpected = isOffline && !this.owner
      if (this.isOwn() && !isExpected && !this.source.callerShowsErrors) showOutage()
      throw error
    }
  }
}

/** Of all sets, so that a log-out needs no list of them. */
const allSavers: Pick<KeySaver<unknown>, 'isOwn' | 'settle'>[] = []

/** Before a log-out: stores what this user has changed, as far as it can be done in time. */
export async function flushSavedSets(): Promise<void> {
  const own = allSavers.filter((saver) => saver.isOwn())
  const settled = Promise.all(own.map((saver) => saver.settle()))
  await Promise.race([settled, PromiseUtils.wait(LONGEST_SETTLING)])
}

/** Saves whole sets, such as the notes of a book, so that nothing that was typed is lost. */
export function createSavedSet<T>(source: SetSource<T>): SavedSet<T> {
  const savers: KeySaver<T>[] = []
  const ownSavers = (): KeySaver<T>[] => savers.filter((saver) => saver.isOwn())
  const createSaver = (key: string): KeySaver<T> => {
    const saver = new KeySaver(source, key)
    savers.push(saver)
    allSavers.push(saver)
    return saver
  }
  const saverOf = (key: string): KeySaver<T> =>
    ownSavers().find((saver) => saver.key === key) ?? createSaver(key)
  const retry = (): void => ownSavers().forEach((saver) => saver.retry())
  const resume = async (): Promise<void> => {
    const owner = agentService.getOwner()
    const waiting = (owner && (await source.waitingStates?.list(owner).catch(ignore))) || []
    if (owner === agentService.getOwner()) waiting.forEach(([key]) => saverOf(key).resume())
  }
  OnlineStatusMonitor.register({ id: `savedSet-${setCount++}`, notifyFn: (isOnline) => isOnline && retry() })
  // On a slow device they may open only after the reader has begun; then the device takes requests a moment later.
  agentService.on('init', () =>
    setTimeout(() => {
      retry()
      void resume()
    }),
  )
  void resume()
  return {
    load: (key) => saverOf(key).load(),
    save: (key, set) => saverOf(key).save(set),
    saveInBackground: (key, set) => saverOf(key).keep(set),
    saveWithin: (key, set, pause) => saverOf(key).saveWithin(set, pause),
    flush: (key) => saverOf(key).settle(),
    discard: (key) => saverOf(key).withdraw(),
  }
}
