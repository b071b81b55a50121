import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { AssetType } from '@/core/constants/files/AssetTypes'

export interface AssetUpdateItem {
  publicationId: string
  logicalName: string
  source: AssetSource
  assetName: AssetType
  hash: string
}

/** What has to be fetched and deleted to bring the copy on the device to the newest version. */
export class AssetUpdateInfo {
  constructor(
    public download: AssetUpdateItem[] = [],
    public remove: AssetUpdateItem[] = [],
    /** All files of the newest version. */
    private readonly neededHashes: ReadonlySet<string> = new Set(),
  ) {}

  /** 0 when the copy is the newest. */
  get hasUpdates(): number {
    return this.remove.length || this.download.length
  }

  /** Leaves alone what lies on the device already and only gets another name. */
  optimize(): void {
    const removed = new Set(this.remove.map(({ hash }) => hash))
    this.remove = this.remove.filter(({ hash }) => !this.neededHashes.has(hash))
    this.download = this.download.filter(({ hash }) => !removed.has(hash))
  }
}
