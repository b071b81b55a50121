import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { AssetType } from '@/core/constants/files/AssetTypes'

export interface AssetUpdateItem {
  publicationId: string
  logicalName: string
  /** The source from which the file is downloaded, or in which it is deleted. */
  source: AssetSource
  assetName: AssetType
  hash: string
}

/** The files to download and to delete when the copy on the device is updated to the newest version. */
export class AssetUpdateInfo {
  constructor(
    public download: AssetUpdateItem[] = [],
    public remove: AssetUpdateItem[] = [],
    /** Hashes of all files of the newest version. */
    private readonly neededHashes: ReadonlySet<string> = new Set(),
  ) {}

  /** Above 0 if the newest version differs from the copy on the device. */
  get hasUpdates(): number {
    return this.remove.length || this.download.length
  }

  /** Avoids deleting and downloading files that only get another logical name in the newest version. */
  optimize(): void {
    const removed = new Set(this.remove.map(({ hash }) => hash))
    this.remove = this.remove.filter(({ hash }) => !this.neededHashes.has(hash))
    this.download = this.download.filter(({ hash }) => !removed.has(hash))
  }
}
