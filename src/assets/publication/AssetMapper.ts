import { type AssetInfo, createAssetInfo } from '@/assets/publication/AssetInfo'
import type { FileMap, StoredFile } from '@/assets/publication/FileMap'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { AssetType } from '@/core/constants/files/AssetTypes'

/** Reads a file map by logical names. */
export class AssetMapper {
  private assetInfo?: AssetInfo
  private assets: FileMap['assets']

  constructor(private readonly fileMap: FileMap) {
    this.assets = fileMap.assets
  }

  getAssetsFile(assetType: AssetType): string[] {
    return this.assets[assetType] ?? []
  }

  removeAssetFile(logicalName: string): void {
    const entry = Object.entries(this.assets).find(([, names]) => names.includes(logicalName))
    if (!entry) return
    const [assetType, names] = entry
    this.assets = { ...this.assets, [assetType]: names.filter((name) => name !== logicalName) }
  }

  getResource(logicalName: string): string | undefined {
    const file = this.fileMap.map[logicalName]
    return typeof file === 'string' ? file : file?.fileHash
  }

  getResourceExternalPublicationId(logicalName: string): string {
    const file = this.fileMap.map[logicalName]
    return typeof file === 'object' ? (file.externalPublicationId ?? '') : ''
  }

  getFilesMap(): Record<string, StoredFile> {
    return this.fileMap.map
  }

  getAssetsMap(): FileMap['assets'] {
    return this.assets
  }

  getSourceName(): AssetSource {
    return this.fileMap.source
  }

  getAssetInfo(): AssetInfo {
    this.assetInfo ??= createAssetInfo(this.fileMap)
    return this.assetInfo
  }
}
