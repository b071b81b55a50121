import { getLogger } from '@/core/logging/Logger'
import { store } from '@/core/rootStore'
import { createQueue } from '@/core/utilities/createQueue'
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
   * For sets that other users can change too, and whose changes are not merged by replication. Returns whether the set
   * must be loaded and merged before this state of it is saved.
   */
  mustReloadBeforeSave?: (unsaved: T) => boolean
  /** True if the caller waits for each save and tells the user when it fails. Otherwise a general message is shown. */
  callerShowsErrors?: boolean
  /**
   * For sets that are only stored on the server. Keeps unsaved changes on the device, even after the page is closed.
   * While the device is offline, such a change counts as saved.
   */
  waitingStates?: WaitingStates
}

/** In ms. */
const RETRY_PAUSE = 60000

const logger = getLogger('savedSet')
/** True after the error message was shown, until a set is saved again. All sets share one message. */
let isErrorShown = false

function showError(): void {
  if (isErrorShown) return
  isErrorShown = true
  void store.dispatch('ManagePopupStore/openSystemExceptionToaster')
}

const ignore = (): void => undefined
const createSignOutError = (): Error => new Error('The owner of these documents has signed out')

interface Unsaved<T> {
  set: T
  /** The mark of the waiting state that contains this set. Undefined while it is only in memory. */
  mark?: string
}

/**
 * Saves the set of one key, one request at a time. Of the changes that are made while a request runs, only the newest
 * state is saved. Unsaved changes belong to the user who made them, and are never saved in the documents of another
 * user. `SavedSet` describes the functions that have the same names there.
 *
 * `setUnsaved` keeps a change, `queueSave` waits for the running request, and `saveNewest` saves what is unsaved then.
 */
export class KeySaver<T> {
  /** False while `unsaved` may lack stored changes, which saving it would delete. */
  private isLoaded = false
  /** Each change sets a new object. A running save compares the objects to find out whether there are new changes. */
  private unsaved?: Unsaved<T>
  /** Settles when `unsaved` was written to the waiting states. */
  private storingWaitingState: Promise<void> = Promise.resolve()
  private readonly runInQueue = createQueue()
  /** The save that waits in the queue. It includes all changes that are made until then. */
  private queuedSave?: Promise<void>
  private retryTimer?: ReturnType<typeof setTimeout>
  private delayTimer?: ReturnType<typeof setTimeout>
  /** The user who has made the changes. Undefined until the first user is set. */
  private owner = agentService.getOwner()

  constructor(
    private readonly source: SetSource<T>,
    readonly key: string,
  ) {}

  /** Waits for a running save. Otherwise the loaded set could be older than the saved one. */
  load(): Promise<T> {
    return this.runInQueue(() => this.loadAndMerge())
  }

  save(set: T): Promise<void> {
    this.setUnsaved(set)
    return this.queueSave()
  }

  async saveInBackground(set: T): Promise<void> {
    this.setUnsaved(set)
    this.startSaveIfNeeded()
    await this.storingWaitingState
  }

  saveWithin(set: T, delay: number): Promise<void> {
    this.setUnsaved(set)
    this.delayTimer ??= setTimeout(() => this.startSaveIfNeeded(), delay)
    return this.storingWaitingState
  }

  async flush(): Promise<boolean> {
    await (this.unsaved ? this.queueSave() : this.runInQueue(ignore)).catch(ignore)
    return this.unsaved === undefined
  }

  discard(): void {
    const { unsaved } = this
    this.unsaved = undefined
    this.stopTimers()
    if (unsaved) void this.storingWaitingState.then(() => this.removeWaitingState(unsaved))
  }

  startSaveIfNeeded(): void {
    if (this.unsaved) this.startSave()
  }

  /**
   * Starts to save the changes of this page, or those that an earlier page has left in the waiting states. If this
   * fails, it is repeated later.
   */
  startSave(): void {
    this.queueSave().catch(ignore)
  }

  /** Sets the owner if there was none: changes that were made before the first user was set belong to that user. */
  belongsToCurrentUser(): boolean {
    this.owner ||= agentService.getOwner()
    return this.owner === agentService.getOwner()
  }

  /** During a sign-out, the stores still contain the data of the last user, which must not reach the next one. */
  private canSave(): boolean {
    return this.belongsToCurrentUser() && !agentService.isWaitingForNextUser()
  }

  private checkCanSave(): void {
    if (!this.canSave()) throw createSignOutError()
  }

  private setUnsaved(set: T): void {
    const { waitingStates, merge } = this.source
    // `waitingStates` merges the two states as well, but the device may have no space for the result.
    this.unsaved = { set: waitingStates && this.unsaved ? merge(this.unsaved.set, set) : set }
    this.storingWaitingState = this.storeWaitingState(this.unsaved)
  }

  private async storeWaitingState(unsaved: Unsaved<T>): Promise<void> {
    const { waitingStates, merge } = this.source
    if (!waitingStates || !this.belongsToCurrentUser() || !this.owner) return
    try {
      const waiting = await waitingStates.put(this.owner, this.key, unsaved.set, merge)
      // The waiting state now includes changes of another tab, which were not merged with the stored set.
      if (waiting.set !== unsaved.set) this.isLoaded = false
      // The object stays the same, because this is not a new change.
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
    const { unsaved } = this
    await this.storingWaitingState
    const waiting = await waitingStates.read<T>(this.owner, this.key).catch(() => unsaved)
    const hasNewChanges = this.unsaved !== unsaved
    if (hasNewChanges) return this.updateFromWaitingState()
    // No other tab has changed the set. Both marks are undefined if there is no waiting state, and `unsaved` is only in
    // memory or missing.
    if (waiting?.mark === unsaved?.mark) return
    // The changes of the other tab were not merged with the stored set.
    this.isLoaded = false
    const isOnlyInMemory = unsaved && !unsaved.mark
    this.unsaved = waiting && isOnlyInMemory ? { ...waiting, set: merge(waiting.set, unsaved.set) } : waiting
  }

  private async removeWaitingState({ mark }: Unsaved<T>): Promise<void> {
    if (!mark || !this.owner) return
    await this.source.waitingStates?.remove(this.owner, this.key, mark).catch(ignore)
  }

  private async loadAndMerge(): Promise<T> {
    if (!this.belongsToCurrentUser()) throw createSignOutError()
    await this.updateFromWaitingState()
    const stored = await this.source.load(this.key)
    // If another user has signed in, this is their set.
    if (!this.belongsToCurrentUser()) return stored
    this.isLoaded = true
    if (!this.unsaved) return stored
    this.unsaved = { ...this.unsaved, set: this.source.merge(stored, this.unsaved.set) }
    return this.unsaved.set
  }

  private queueSave(): Promise<void> {
    this.queuedSave ??= this.runInQueue(() => {
      this.queuedSave = undefined
      const { waitingStates } = this.source
      if (!waitingStates || !this.owner) return this.saveNewest()
      return waitingStates.runInOneTab(this.owner, this.key, () => this.saveNewest())
    })
    return this.queuedSave
  }

  private stopTimers(): void {
    clearTimeout(this.retryTimer)
    clearTimeout(this.delayTimer)
    this.delayTimer = undefined
  }

  private async saveNewest(): Promise<void> {
    this.stopTimers()
    try {
      this.checkCanSave()
      await this.updateFromWaitingState()
      const { unsaved, source } = this
      const mustLoad = unsaved && (!this.isLoaded || source.mustReloadBeforeSave?.(unsaved.set))
      if (mustLoad) await this.loadAndMerge()
      const saved = this.unsaved
      if (!saved) return
      // The user may have signed out while the set was loading.
      this.checkCanSave()
      await this.source.save(this.key, saved.set)
      const hasNewChanges = this.unsaved !== saved
      if (!hasNewChanges) this.unsaved = undefined
      await this.removeWaitingState(saved)
      isErrorShown = false
    } catch (error) {
      this.retryTimer = setTimeout(() => this.startSaveIfNeeded(), RETRY_PAUSE)
      const isOffline = !OnlineStatusMonitor.checkIsOnline()
      const isInWaitingState = this.unsaved?.mark !== undefined
      // This counts as saved, because the change stays on the device until the server has it.
      if (isOffline && isInWaitingState) return
      // A new guest needs the network to get a session and databases. Until then, failed saves are normal.
      const isExpected = isOffline && !this.owner
      if (this.canSave() && !isExpected && !this.source.callerShowsErrors) showError()
      throw error
    }
  }
}
