import type { AssetChange, AssetChangeEvent, AssetChangeListener } from '@/assets/downloads/AssetChangeEvents'
import type { AssetInfo } from '@/assets/publication/AssetInfo'

/** Who follows the files of which publication; they stay while its places are looked up anew. */
export class ChangeListeners {
  private readonly listeners = new Map<string, Map<string, AssetChangeListener>>()

  add(publicationId: string, listener: AssetChangeListener, listenerId: string): void {
    const ofPublication = this.listeners.get(publicationId) ?? new Map<string, AssetChangeListener>()
    this.listeners.set(publicationId, ofPublication.set(listenerId, listener))
  }

  remove(publicationId: string, listenerId: string): void {
    this.listeners.get(publicationId)?.delete(listenerId)
  }

  isAnybodyThere(publicationId: string): boolean {
    return Boolean(this.listeners.get(publicationId)?.size)
  }

  tell(publicationId: string, event: AssetChangeEvent, change: AssetChange, info?: AssetInfo): void {
    for (const listener of [...(this.listeners.get(publicationId)?.values() ?? [])]) {
      listener({ ...change, ...info }, event)
    }
  }
}
