import { store } from '@/core/rootStore'
import { getLogger } from '@/core/logging/Logger'
import { createQueue } from '@/core/utilities/createQueue'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { agentService } from '@/data/agent/agentService'
import type { WaitingStates } from '@/data/waitingStates'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

/** How sets of one kind are loaded, merged and saved. */
export interface SetSource<T> {
  /** Rejects if the set could not be loaded. */
  load(key: string): Promise<T>
  /** Rejects if the set was not saved. */
  save(key: string, set: T): Promise<void>
  merge(stored: T, unsaved: T): T
  /**
   * For sets that other users can change too, and whose changes are not merged by replication. Such a set is loaded and
   * merged before each save.
   */
  reloadBeforeSave?: boolean
  /** True if the caller waits for each save and tells the user when it fails. Otherwise a general message is shown. */
  callerShowsErrors?: boolean
  /**
   * For sets that are only stored on the server. Keeps unsaved changes on the device, even after the page is closed.
   * While the device is offline, such a change counts as saved.
   */
  waitingStates?: WaitingStates
}

export interface SavedSet<T> {
  /** Returns the stored set, merged with the unsaved changes. */
  load(key: string): Promise<T>
  /** Settles when this state or a newer one is saved, or when saving has failed. */
  save(key: string, set: T): Promise<void>
  /**
   * Starts saving. Resolves as soon as the change is in `waitingStates`, from where it is saved even after the page is
   * closed.
   */
  saveInBackground(key: string, set: T): Promise<void>
  /**
   * For a set that changes often. Starts saving this state, or a newer one, within `delay` ms. Resolves as soon as the
   * change is in `waitingStates`, or immediately if the source has none.
   */
  saveWithin(key: string, set: T, delay: number): Promise<void>
  /** Tries once to save the unsaved changes. Returns whether none are left. */
  flush(key: string): Promise<boolean>
  /**
   * Forgets the unsaved changes, for example those of an edit that was cancelled. Does not stop a save that is running.
   */
  discard(key: string): void
}

/** In ms. */
const RETRY_PAUSE = 60000
/** In ms. */
const SIGN_OUT_TIMEOUT = 5000

const logger = getLogger('savedSet')
let setCount = 0
/** True after the error message was shown, until a set is saved again. All sets share one message. */
let isErrorShown = false

function showError(): void {
  if (isErrorShown) return
  isErrorShown = true
  void store.dispatch('ManagePopupStore/openSystemExceptionToaster')
}

const ignore = (): void => undefined

interface Unsaved<T> {
  set: T
  /** The mark of the waiting state that contains this set. Undefined while it is only in memory. */
  mark?: string
}

/**
 * Saves the set of one key, one request at a time. Of the changes that are made while a request runs, only the newest
 * state is saved. Unsaved changes belong to the user who made them, and are never saved in the documents of another
 * user.
 */
class KeySaver<T> {
  /** False while `unsaved` may lack stored changes, which saving it would delete. */
  private isLoaded = false
  private unsaved?: Unsaved<T>
  /** Settles when `unsaved` was written to the waiting states. */
  private storing: Promise<void> = Promise.resolve()
  private readonly runInTurn = createQueue()
  /** The next save, as long as it has not started. It includes all changes that are made until then. */
  private nextSave?: Promise<void>
  private retryTimer?: ReturnType<typeof setTimeout>
  private delayTimer?: ReturnType<typeof setTimeout>

  constructor(
    private readonly source: SetSource<T>,
    readonly key: string,
    private owner = agentService.getOwner(),
  ) {}

  /** Waits for a running save. Otherwise the loaded set could be older than the saved one. */
  load(): Promise<T> {
    return this.runInTurn(() => this.loadAndMerge())
  }

  save(set: T): Promise<void> {
    this.setUnsaved(set)
    return this.requestSave()
  }

  async saveInBackground(set: T): Promise<void> {
    this.setUnsaved(set)
    this.saveIfUnsaved()
    await this.storing
  }

  saveWithin(set: T, delay: number): Promise<void> {
    this.setUnsaved(set)
    this.delayTimer ??= setTimeout(() => this.saveIfUnsaved(), delay)
    return this.storing
  }

  async flush(): Promise<boolean> {
    await (this.unsaved ? this.requestSave() : this.runInTurn(ignore)).catch(ignore)
    return this.unsaved === undefined
  }

  discard(): void {
    const { unsaved } = this
    this.unsaved = undefined
    this.stopTimers()
    if (unsaved) void this.storing.then(() => this.removeWaitingState(unsaved))
  }

  saveIfUnsaved(): void {
    if (this.unsaved) this.startSave()
  }

  /**
   * Starts to save the changes of this page, or those that an earlier page has left in the waiting states. If this
   * fails, it is repeated later.
   */
  startSave(): void {
    this.requestSave().catch(ignore)
  }

  /** Changes that were made before the first user was set belong to that user. */
  belongsToCurrentUser(): boolean {
    this.owner ||= agentService.getOwner()
    return this.owner === agentService.getOwner()
  }

  private checkOwner(): void {
    if (!this.belongsToCurrentUser()) throw new Error('The owner of these documents has signed out')
  }

  private setUnsaved(set: T): void {
    const { waitingStates, merge } = this.source
    // `waitingStates` merges the two states as well, but the device may have no space for the result.
    this.unsaved = { set: waitingStates && this.unsaved ? merge(this.unsaved.set, set) : set }
    this.storing = this.storeWaitingState(this.unsaved)
  }

  private async storeWaitingState(unsaved: Unsaved<T>): Promise<void> {
    const { waitingStates, merge } = this.source
    if (!waitingStates || !this.belongsToCurrentUser() || !this.owner) return
    try {
      const waiting = await waitingStates.put(this.owner, this.key, unsaved.set, merge)
      // The waiting state now includes changes of another tab, which were not merged with the stored set.
      if (waiting.set !== unsaved.set) this.isLoaded = false
      Object.assign(unsaved, waiting)
    } catch (error) {
      logger.warn(`Unsaved changes of ${this.key} will be lost when the page is closed: ${error}`)
    }
  }

  /**
   * Updates `unsaved` from the waiting state, which includes the changes of all tabs. If the waiting state is gone,
   * another tab has saved it.
   */
  private async updateFromWaitingState(): Promise<void> {
    const { waitingStates, merge } = this.source
    if (!waitingStates || !this.owner) return
    const before = this.unsaved
    await this.storing
    const waiting = await waitingStates.read<T>(this.owner, this.key).catch(() => before)
    // The set was changed in the meantime.
    if (this.unsaved !== before) return this.updateFromWaitingState()
    if (waiting?.mark === before?.mark) return
    // The changes of the other tab were not merged with the stored set.
    this.isLoaded = false
    const isOnlyInMemory = before && !before.mark
    this.unsaved = waiting && isOnlyInMemory ? { ...waiting, set: merge(waiting.set, before.set) } : waiting
  }

  private async removeWaitingState({ mark }: Unsaved<T>): Promise<void> {
    if (!mark || !this.owner) return
    await this.source.waitingStates?.remove(this.owner, this.key, mark).catch(ignore)
  }

  private async loadAndMerge(): Promise<T> {
    this.checkOwner()
    await this.updateFromWaitingState()
    const stored = await this.source.load(this.key)
    this.isLoaded = true
    if (!this.unsaved) return stored
    this.unsaved = { ...this.unsaved, set: this.source.merge(stored, this.unsaved.set) }
    return this.unsaved.set
  }

  private requestSave(): Promise<void> {
    this.nextSave ??= this.runInTurn(() => {
      this.nextSave = undefined
      const { waitingStates } = this.source
      const saveNewest = (): Promise<void> => this.saveNewest()
      return waitingStates && this.owner
        ? waitingStates.runInOneTab(this.owner, this.key, saveNewest)
        : saveNewest()
    })
    return this.nextSave
  }

  private stopTimers(): void {
    clearTimeout(this.retryTimer)
    clearTimeout(this.delayTimer)
    this.delayTimer = undefined
  }

  private async saveNewest(): Promise<void> {
    this.stopTimers()
    try {
      this.checkOwner()
      await this.updateFromWaitingState()
      if (this.unsaved && (this.source.reloadBeforeSave || !this.isLoaded)) await this.loadAndMerge()
      const saving = this.unsaved
      if (!saving) return
      this.checkOwner()
      await this.source.save(this.key, saving.set)
      if (this.unsaved === saving) this.unsaved = undefined
      await this.removeWaitingState(saving)
      isErrorShown = false
    } catch (error) {
      this.retryTimer = setTimeout(() => this.saveIfUnsaved(), RETRY_PAUSE)
      const isOffline = !OnlineStatusMonitor.checkIsOnline()
      const isOnDevice = this.unsaved?.mark !== undefined
      if (isOnDevice && isOffline) return
      // A new guest needs the network to get a session and databases. Until then, failed saves are normal.
      const isExpected = isOffline && !this.owner
      if (this.belongsToCurrentUser() && !isExpected && !this.source.callerShowsErrors) showError()
      throw error
    }
  }
}

const allSavers: Pick<KeySaver<unknown>, 'belongsToCurrentUser' | 'flush'>[] = []

/**
 * Tries to save all unsaved changes of the current user before they sign out. Gives up after a few seconds, because a
 * server that does not respond must not prevent signing out.
 */
export async function flushSavedSets(): Promise<void> {
  const own = allSavers.filter((saver) => saver.belongsToCurrentUser())
  const flushed = Promise.all(own.map((saver) => saver.flush()))
  await Promise.race([flushed, PromiseUtils.wait(SIGN_OUT_TIMEOUT)])
}

/** Loads and saves whole sets, such as the notes of a book. Failed saves are repeated, so that no change is lost. */
export function createSavedSet<T>(source: SetSource<T>): SavedSet<T> {
  const savers: KeySaver<T>[] = []
  const listOwnSavers = (): KeySaver<T>[] => savers.filter((saver) => saver.belongsToCurrentUser())
  const createSaver = (key: string): KeySaver<T> => {
    const saver = new KeySaver(source, key)
    savers.push(saver)
    allSavers.push(saver)
    return saver
  }
  const getSaver = (key: string): KeySaver<T> =>
    listOwnSavers().find((saver) => saver.key === key) ?? createSaver(key)
  const saveAllUnsaved = (): void => listOwnSavers().forEach((saver) => saver.saveIfUnsaved())
  const resumeWaitingStates = async (): Promise<void> => {
    const owner = agentService.getOwner()
    const waiting = (owner && (await source.waitingStates?.list(owner).catch(ignore))) || []
    if (owner === agentService.getOwner()) waiting.forEach(([key]) => getSaver(key).startSave())
  }
  OnlineStatusMonitor.register({
    id: `savedSet-${setCount++}`,
    notifyFn: (isOnline) => isOnline && saveAllUnsaved(),
  })
  // On a slow device, the user can make changes before the databases are open. The databases accept requests only after
  // this event, hence the timeout.
  agentService.on('init', () =>
    setTimeout(() => {
      saveAllUnsaved()
      void resumeWaitingStates()
    }),
  )
  void resumeWaitingStates()
  return {
    load: (key) => getSaver(key).load(),
    save: (key, set) => getSaver(key).save(set),
    saveInBackground: (key, set) => getSaver(key).saveInBackground(set),
    saveWithin: (key, set, delay) => getSaver(key).saveWithin(set, delay),
    flush: (key) => getSaver(key).flush(),
    discard: (key) => getSaver(key).discard(),
  }
}
