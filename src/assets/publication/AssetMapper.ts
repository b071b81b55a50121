import { type AssetInfo, createAssetInfo } from '@/assets/publication/AssetInfo'
import type { FileMap, StoredFile } from '@/assets/publication/FileMap'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { AssetType } from '@/core/constants/files/AssetTypes'

/** Looks up the files of a publication in its file map by their logical names, such as "index.json". */
export class AssetMapper {
  private assetInfo?: AssetInfo
  /** The lists of the file map, without the names that `removeAssetFile` has removed. */
  private assets: FileMap['assets']

  constructor(private readonly fileMap: FileMap) {
    this.assets = fileMap.assets
  }

  /** Returns the logical names of all files of a type. */
  getAssetsFile(assetType: AssetType): string[] {
    return this.assets[assetType] ?? []
  }

  /** Removes the name from the list of its asset type. */
  removeAssetFile(logicalName: string): void {
    const entry = Object.entries(this.assets).find(([, names]) => names.includes(logicalName))
    if (!entry) return
    const [assetType, names] = entry
    this.assets = { ...this.assets, [assetType]: names.filter((name) => name !== logicalName) }
  }

  /** Returns the name under which the file is stored. */
  getResource(logicalName: string): string | undefined {
    const file = this.fileMap.map[logicalName]
    return typeof file === 'string' ? file : file?.fileHash
  }

  /** Returns the id of another publication if the file is stored in its folder, otherwise ''. */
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
