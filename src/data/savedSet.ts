import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { agentService } from '@/data/agent/agentService'
import { KeySaver, type SetSource } from '@/data/KeySaver'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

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
const SIGN_OUT_TIMEOUT = 5000

let setCount = 0
const ignore = (): void => undefined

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
  const saveAllUnsaved = (): void => listOwnSavers().forEach((saver) => saver.startSaveIfNeeded())
  /** Saves the changes that an earlier page has left on the device. */
  const resumeWaitingStates = async (): Promise<void> => {
    const owner = agentService.getOwner()
    if (!owner) return
    const waiting = (await source.waitingStates?.list(owner).catch(ignore)) ?? []
    const isSameOwner = owner === agentService.getOwner()
    if (isSameOwner) waiting.forEach(([key]) => getSaver(key).startSave())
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
  // Needed if the code that creates this set was loaded after the event.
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
