import { AssetChangeEvents } from '@/assets/downloads/AssetChangeEvents'
import { ChangeListeners } from '@/assets/downloads/ChangeListeners'
import type { DeviceCopy } from '@/assets/downloads/DeviceCopy'
import { createWithdrawal, PoolService } from '@/assets/downloads/PoolService'
import { readForDownload } from '@/assets/downloads/readForDownload'
import { FilesHandling } from '@/assets/files/FilesHandling'
import type { PublicationTrackingItem } from '@/assets/publication/PublicationTrackingItem'
import { getAssetNameContentList, getAssetNameList } from '@/assets/reading/assetNames'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { type AssetSource, AssetSources } from '@/core/constants/files/AssetSources'
import { type AssetType, AssetTypes } from '@/core/constants/files/AssetTypes'
import { getLogger } from '@/core/logging/Logger'
import { type Deferred, PromiseUtils } from '@/core/utilities/PromiseUtils'
import { serviceWorker } from '@/platform/serviceWorker'
import { withLock } from '@/platform/withLock'

/** Knows which version of a publication is read, and what of it lies on the device. */
interface PublicationFinder {
  getCopy(id: string): DeviceCopy
  getTrackingItem(id: string): Promise<PublicationTrackingItem>
  /** Finds out anew what is to be read. */
  initBookAssets(id: string): Promise<PublicationTrackingItem>
  destroyTrackingItem(id: string): void
  destroyAllTrackingItem(): void
}

/** One version of a publication on its way to the device. */
interface Download {
  item: PublicationTrackingItem
  transfers: Set<Promise<void>>
  /** Of the first transfer that failed; the others do not begin any more. */
  failure?: Error & { type?: string; code?: number }
  failureTold?: Promise<void>
}

/** Asset types that are fetched at the same time share a download. */
interface SharedDownload {
  begun: Promise<Download>
  /** When its turn has come. */
  download?: Download
  users: number
  end: Deferred
}

type Question = () => boolean

const { FS } = AssetSources
const textFirst: AssetType[] = getAssetNameContentList(false)

const logger = getLogger('PublicationDownloads')

const always: Question = () => true

/** Brings the files of publications to this device, and takes them away again. */
export class PublicationDownloads {
  readonly listeners = new ChangeListeners()
  private readonly pool = new PoolService()
  private readonly shared = new Map<string, SharedDownload>()
  /** Downloads that have begun since everything was last removed. */
  private readonly begunSince = new Set<string>()

  constructor(private readonly reader: PublicationFinder) {}

  async downloadAsset(id: string, assetName: AssetType, isWanted = always): Promise<void> {
    // Withdrawn while its files were looked up: nobody shall join it, and nobody count it as begun.
    if (!isWanted()) return
    await this.share(id, async (download) => {
      const { item } = download
      // Nobody wants it any more when another tab has brought it meanwhile.
      if (!(await this.fetch(download, item.getAssetsByName(assetName), assetName, isWanted))) return
      await this.finish(item)
      this.tell(item, AssetChangeEvents.ASSET_DOWNLOADED, { assetName })
    })
  }

  async downloadPublication(id: string, isWanted = always): Promise<void> {
    const { isAudioPublication } = await this.reader.getTrackingItem(id)
    const types = getAssetNameList(isAudioPublication)
    await Promise.all(types.map((type) => this.downloadAsset(id, type, isWanted)))
  }

  /** The old version stays whole until all of the new one is there. */
  async updatePublication(id: string, excludedTypes: readonly AssetType[]): Promise<PublicationTrackingItem> {
    const old = await this.reader.getTrackingItem(id)
    const item = old.createNewest()
    await withLock(`download ${id}`, async () => {
      await this.reader.getCopy(id).read()
      old.updateInfo.optimize()
      const changed = old.updateInfo.download.filter(({ assetName }) => !excludedTypes.includes(assetName))
      const download: Download = { item, transfers: new Set() }
      const arrivals = getAssetNameList(true).map((type) => {
        const names = changed.flatMap(({ assetName, logicalName }) => (assetName === type ? logicalName : []))
        const isText = type !== AssetTypes.AUDIO
        return this.fetch(download, isText ? item.getAssetsByName(type) : names, type, always)
      })
      const results = await Promise.allSettled(arrivals)
      const failed = results.find((result) => result.status === 'rejected')
      if (failed) throw failed.reason
      const isWhole = results.every((result) => result.status === 'fulfilled' && result.value)
      if (!isWhole || !(await this.finish(item))) throw createWithdrawal(`The update of ${id} has ended`)
    })
    this.tell(item, AssetChangeEvents.UPDATED)
    this.reader.destroyTrackingItem(id)
    return this.reader.initBookAssets(id)
  }

  cancelUpdate(id: string): void {
    this.pool.clearFolder(id)
  }

  async cancelDownload(id: string): Promise<void> {
    this.tell(await this.findItem(id), AssetChangeEvents.CANCEL, {}, id)
    await this.removePublication(id)
  }

  async cancelDownloadAsset(id: string, assetType: AssetType): Promise<void> {
    const item = await this.reader.getTrackingItem(id)
    this.tell(item, AssetChangeEvents.ASSET_CANCELED)
    await this.removeFiles(item, [assetType])
  }

  async removeAssets(id: string, assetTypes: readonly AssetType[]): Promise<void> {
    const item = await this.reader.getTrackingItem(id)
    await this.removeFiles(item, assetTypes)
    this.tell(item, AssetChangeEvents.ASSETS_REMOVED)
  }

  async removePublication(id: string): Promise<void> {
    // Without a network only the map that goes now can tell what the publication is.
    const item = await this.findItem(id)
    this.pool.clearFolder(id)
    await this.reader.getCopy(id).removeAll()
    this.tell(item, AssetChangeEvents.REMOVE, {}, id)
  }

  /** Gives the publications that somebody saves meanwhile: they stay. */
  async removeAll(source: AssetSource, keptIds: readonly string[]): Promise<string[]> {
    this.pool.clear(keptIds)
    this.begunSince.clear()
    // What still hangs of these brings nothing more: whoever saves such a book meanwhile begins anew.
    for (const id of this.shared.keys()) if (!keptIds.includes(id)) this.shared.delete(id)
    const { directories } = await FilesHandling.getInternalMemory(source, [...keptIds])
    // Folder by folder, so that whatever is left when the application ends can be read.
    for (const id of Object.keys(directories)) {
      if (this.begunSince.has(id)) continue
      // Not all are publications; the rest goes below.
      await this.reader
        .getCopy(id)
        .removeAll()
        .catch(() => undefined)
    }
    await FilesHandling.removeAll(source, [...keptIds, ...this.begunSince])
    this.reader.destroyAllTrackingItem()
    return [...this.begunSince]
  }

  /** What neither the version on the device nor the newest one names. */
  removeUnnamed(item: PublicationTrackingItem): void {
    if (this.shared.has(item.id)) return
    const copy = this.reader.getCopy(item.id)
    const files = copy.table.getFiles()
    if (!files.length) return
    const named = new Set(
      [item, item.createNewest()].flatMap((version) =>
        version.getAllFiles().map((name) => version.getFileRealFileName(name)),
      ),
    )
    const unnamed = files.filter((hash) => !named.has(hash))
    if (!unnamed.length) return
    copy.remove(unnamed, false).catch((error) => logger.warn(`Old files of ${item.id} stay: ${error}`))
  }

  private findItem(id: string): Promise<PublicationTrackingItem | undefined> {
    return this.reader.getTrackingItem(id).catch(() => undefined)
  }

  private async removeFiles(item: PublicationTrackingItem, assetTypes: readonly AssetType[]): Promise<void> {
    const listHashes = (types: readonly AssetType[]): string[] =>
      types.flatMap((type) => item.getAssetsByName(type).map((name) => item.getFileRealFileName(name)))
    const others = new Set(listHashes(Object.values(AssetTypes).filter((type) => !assetTypes.includes(type))))
    const hashes = listHashes(assetTypes).filter((hash) => hash && !others.has(hash))
    this.pool.clearByIds(hashes.map((hash) => item.createFilePath(hash)))
    const isTextIncomplete = assetTypes.some((type) => type !== AssetTypes.AUDIO)
    await this.reader.getCopy(item.id).remove(hashes, isTextIncomplete)
  }

  /** One tab at a time fetches the files of a publication; the next one finds them there. */
  private async share(id: string, task: (download: Download) => Promise<void>): Promise<void> {
    const known = this.shared.get(id)
    // A failed one only ends; the network may be back before that.
    const shared = known && !known.download?.failure ? known : this.begin(id)
    shared.users += 1
    try {
      await task(await shared.begun)
    } finally {
      shared.users -= 1
      if (!shared.users) {
        if (this.shared.get(id) === shared) this.shared.delete(id)
        shared.end.resolve()
      }
    }
  }

  private begin(id: string): SharedDownload {
    const end = PromiseUtils.createDeferred()
    const begun = new Promise<Download>((resolve, reject) => {
      withLock(`download ${id}`, async () => {
        shared.download = { item: await this.prepareDownload(id), transfers: new Set() }
        resolve(shared.download)
        await end.promise
      }).catch(reject)
    })
    const shared: SharedDownload = { begun, users: 0, end }
    this.shared.set(id, shared)
    this.begunSince.add(id)
    return shared
  }

  private async prepareDownload(id: string): Promise<PublicationTrackingItem> {
    const copy = this.reader.getCopy(id)
    const item = await this.reader.getTrackingItem(id)
    await copy.read()
    // It was removed since: its map may be that of an old version.
    if (copy.hasMap || item.getFileMapSource() !== FS) return item
    this.reader.destroyTrackingItem(id)
    return this.reader.getTrackingItem(id)
  }

  /** Gives whether all files are there; those of a withdrawn download are not. */
  private async fetch(
    download: Download,
    names: readonly string[],
    assetType: AssetType,
    isWanted: Question,
  ): Promise<boolean> {
    const { item } = download
    const { table } = this.reader.getCopy(item.id)
    const isMissing = (name: string): boolean => !table.hasFile(item.getFileRealFileName(name))
    const nameless = names.find((name) => !item.hasVersionFile(name))
    if (nameless) {
      const message = `Did not find version file logicalName:${nameless} for publicationId:${item.id}`
      throw Object.assign(new Error(message), { type: ErrorTypes.INVALID_ASSET_VERSION_FILE })
    }
    const transfers = names.filter(isMissing).map((name) => {
      const path = item.createFilePath(item.getFileRealFileName(name))
      const token = this.pool.createCancelToken('Canceled queue')
      const transfer = () => this.transfer(download, name, () => isWanted() && !token.isCanceled)
      return textFirst.includes(assetType)
        ? this.pool.unshift(transfer, path, token)
        : this.pool.push(transfer, path, token)
    })
    transfers.forEach((transfer) => download.transfers.add(transfer))
    this.pool.flush()
    await Promise.allSettled(transfers)
    if (!download.failure) return !names.some(isMissing)
    download.failureTold ??= this.tellFailure(download)
    await download.failureTold
    throw download.failure
  }

  private async transfer(download: Download, name: string, isWanted: Question): Promise<void> {
    const { item } = download
    const checkIsWanted = (): void => {
      if (!isWanted()) throw createWithdrawal('Canceled queue')
    }
    checkIsWanted()
    if (download.failure) throw createWithdrawal('Another file has failed')
    const hash = item.getFileRealFileName(name)
    const copy = this.reader.getCopy(item.id)
    try {
      const data = await readForDownload(item.locateFile(name))
      checkIsWanted()
      await FilesHandling.writeFile({ path: item.createFilePath(hash), source: FS }, data)
      // Whoever withdrew it meanwhile deletes it.
      checkIsWanted()
      copy.addFile(hash, data.size)
      // To count the files of a long book takes a moment, after each of them.
      if (!this.listeners.isAnybodyThere(item.id)) return
      const { progress } = item
      // The last one is told when the table and the map are written.
      if (progress >= item.mapper.getAssetInfo().totalFiles) return
      this.tell(item, AssetChangeEvents.DOWNLOAD, { size: data.size, progress })
    } catch (error) {
      if (Object(error).type !== ErrorTypes.CLEAR_QUEUE) download.failure ??= error as Error
      throw error
    }
  }

  /** Gives whether the publication can be read from the device now. */
  private async finish(item: PublicationTrackingItem): Promise<boolean> {
    // Without the application nobody could open it offline.
    await serviceWorker.whenInstalled()
    const isReadable = await this.reader.getCopy(item.id).complete(item)
    const { progress } = item
    if (isReadable && progress >= item.mapper.getAssetInfo().totalFiles) {
      this.tell(item, AssetChangeEvents.DOWNLOAD, { progress })
    }
    return isReadable
  }

  /** Once for all files that fail together, and when nothing more is written. */
  private async tellFailure({ item, transfers, failure }: Download): Promise<void> {
    await Promise.allSettled(transfers)
    await this.reader
      .getCopy(item.id)
      .save()
      .catch((error) => logger.warn(`The table of ${item.id} is not saved: ${error}`))
    logger.warn(`Error while downloading: ${failure}`)
    const { type, code, message } = failure ?? {}
    this.tell(item, AssetChangeEvents.ERROR, { type, code, message })
  }

  private tell(
    item: PublicationTrackingItem | undefined,
    event: Parameters<ChangeListeners['tell']>[1],
    change: Parameters<ChangeListeners['tell']>[2] = {},
    id = item?.id ?? '',
  ): void {
    this.listeners.tell(id, event, change, item?.mapper.getAssetInfo())
  }
}
