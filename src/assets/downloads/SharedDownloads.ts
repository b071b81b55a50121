import type { PublicationTrackingItem } from '@/assets/publication/PublicationTrackingItem'
import { type Deferred, PromiseUtils } from '@/core/utilities/PromiseUtils'
import { runWithLock } from '@/platform/runWithLock'

/** The download of one version of a publication. */
export interface Download {
  item: PublicationTrackingItem
  transfers: Set<Promise<void>>
  /** The first failure of a transfer. After it, no further transfers start. */
  failure?: Error & { type?: string; code?: number }
  /** Settled when the listeners have been informed about the failure. */
  failureReport?: Promise<void>
}

/** A download with all tasks that run in it. */
interface SharedDownload {
  /** Resolved when this tab may download the publication. */
  started: Promise<Download>
  /** The value of `started`. Undefined while another tab is downloading the same publication. */
  download?: Download
  runningTaskCount: number
  /** Resolved when no task is running. Then another tab can download the publication. */
  end: Deferred
}

/**
 * Runs a task when no other tab is downloading the publication. If another tab has downloaded it in the meantime, the
 * task finds the files on the device.
 */
export const runWithDownloadLock = (id: string, task: () => Promise<void>): Promise<void> =>
  runWithLock(`download ${id}`, task)

/**
 * The running downloads of this tab, by publication id. The asset types of a publication, such as text and audio, are
 * downloaded by separate tasks. Tasks that run at the same time share one download, and with it the lock and the first
 * failure.
 */
export class SharedDownloads {
  private readonly downloads = new Map<string, SharedDownload>()
  /** Ids of publications whose download has started since the last call of `detachAll`. */
  private readonly startedIds = new Set<string>()

  /** @param getItem returns the version of a publication that is downloaded */
  constructor(private readonly getItem: (id: string) => Promise<PublicationTrackingItem>) {}

  has(id: string): boolean {
    return this.downloads.has(id)
  }

  /** Runs a task in the current download of the publication, or in a new one. */
  async run(id: string, task: (download: Download) => Promise<void>): Promise<void> {
    const existing = this.downloads.get(id)
    // A failed download starts no more transfers, so it cannot be joined while it ends.
    const shared = existing && !existing.download?.failure ? existing : this.start(id)
    shared.runningTaskCount += 1
    try {
      await task(await shared.started)
    } finally {
      shared.runningTaskCount -= 1
      if (!shared.runningTaskCount) {
        if (this.downloads.get(id) === shared) this.downloads.delete(id)
        shared.end.resolve()
      }
    }
  }

  /**
   * Makes new tasks start new downloads, except for `keptIds`. Tasks that are running now still end in the old
   * downloads.
   */
  detachAll({ keptIds }: { keptIds: readonly string[] }): void {
    this.startedIds.clear()
    for (const id of this.downloads.keys()) if (!keptIds.includes(id)) this.downloads.delete(id)
  }

  hasStartedSinceDetaching(id: string): boolean {
    return this.startedIds.has(id)
  }

  listStartedSinceDetaching(): string[] {
    return [...this.startedIds]
  }

  private start(id: string): SharedDownload {
    const end = PromiseUtils.createDeferred()
    const started = new Promise<Download>((resolve, reject) => {
      runWithDownloadLock(id, async () => {
        // `shared` is already defined here, because a lock never starts its task synchronously.
        shared.download = { item: await this.getItem(id), transfers: new Set() }
        resolve(shared.download)
        await end.promise
      }).catch(reject)
    })
    const shared: SharedDownload = { started, runningTaskCount: 0, end }
    this.downloads.set(id, shared)
    this.startedIds.add(id)
    return shared
  }
}
