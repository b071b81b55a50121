import type { AssetChange, AssetChangeEvent, AssetChangeListener } from '@/assets/downloads/AssetChangeEvents'
import type { AssetInfo } from '@/assets/publication/AssetInfo'

/**
 * Listeners for changes to the files of each publication. The tracking item can't contain them, because it is replaced
 * when the publication is loaded again.
 */
export class ChangeListeners {
  /** By publication id and listener id. */
  private readonly listeners = new Map<string, Map<string, AssetChangeListener>>()

  add(publicationId: string, listener: AssetChangeListener, listenerId: string): void {
    const publicationListeners = this.listeners.get(publicationId) ?? new Map<string, AssetChangeListener>()
    this.listeners.set(publicationId, publicationListeners.set(listenerId, listener))
  }

  remove(publicationId: string, listenerId: string): void {
    this.listeners.get(publicationId)?.delete(listenerId)
  }

  hasListeners(publicationId: string): boolean {
    return Boolean(this.listeners.get(publicationId)?.size)
  }

  notify(publicationId: string, event: AssetChangeEvent, change: AssetChange, info?: AssetInfo): void {
    for (const listener of [...(this.listeners.get(publicationId)?.values() ?? [])]) {
      listener({ ...change, ...info }, event)
    }
  }
}
