import type { AssetMapper } from '@/assets/publication/AssetMapper'
import { AssetUpdateInfo, type AssetUpdateItem } from '@/assets/publication/AssetUpdateInfo'
import type { ContentTable } from '@/assets/publication/ContentTable'
import { type AssetSource, AssetSources } from '@/core/constants/files/AssetSources'
import type { AssetType } from '@/core/constants/files/AssetTypes'

/** The stored file of a logical name. `findSource` returns the source that contains it. */
export interface FileRecord {
  /** Empty if the version that is read does not contain the file. */
  hash: string
  /** Id of another publication if the file is stored in its folder, otherwise empty. */
  externalPublicationId: string
}

export interface Comparison {
  files: Map<string, FileRecord>
  updateInfo: AssetUpdateInfo
}

/** Returns the source of the first table that lists the file. A file in no table is on the server. */
export const findSource = (tables: ContentTable[], hash: string): AssetSource =>
  tables.find((table) => table.hasFile(hash))?.source ?? AssetSources.REMOTE

function* listFiles(mapper: AssetMapper): Generator<[assetName: AssetType, logicalName: string]> {
  for (const [assetName, names] of Object.entries(mapper.getAssetsMap())) {
    for (const name of names) yield [assetName as AssetType, name]
  }
}

/** Lists the files of the version that is read, and what an update to the newest version would change. */
export function compareFileMaps(
  publicationId: string,
  readMapper: AssetMapper,
  updateMapper: AssetMapper,
  tables: ContentTable[],
): Comparison {
  const files = new Map<string, FileRecord>()
  // It does not matter that `source` is determined in different ways below, because nothing reads it.
  const download: AssetUpdateItem[] = []
  const remove: AssetUpdateItem[] = []

  // Files of the version that is read: the newest version can have replaced or removed them.
  for (const [assetName, logicalName] of listFiles(readMapper)) {
    const hash = readMapper.getResource(logicalName) ?? ''
    const newHash = updateMapper.getResource(logicalName) ?? ''
    const externalPublicationId = readMapper.getResourceExternalPublicationId(logicalName)
    files.set(logicalName, { hash, externalPublicationId })
    if (hash === newHash) continue
    const source = findSource(tables, hash)
    const hasSameSource = findSource(tables, newHash) === source
    const areBothOnDevice = hasSameSource && source === AssetSources.FS
    // If neither the old nor the new file is on the device, there is nothing to update.
    if (hasSameSource && !areBothOnDevice) continue
    const item = { publicationId, logicalName, assetName }
    // If both are on the device, an update was interrupted, and only the old file still has to be deleted.
    if (newHash && !areBothOnDevice) {
      download.push({ ...item, source: updateMapper.getSourceName(), hash: newHash })
    }
    remove.push({ ...item, source: readMapper.getSourceName(), hash })
  }

  // Files of the newest version: those that only this version contains are added.
  const neededHashes = new Set<string>()
  for (const [assetName, logicalName] of listFiles(updateMapper)) {
    const hash = updateMapper.getResource(logicalName) ?? ''
    neededHashes.add(hash)
    if (files.has(logicalName)) continue
    download.push({ publicationId, logicalName, assetName, source: findSource(tables, hash), hash })
    const externalPublicationId = updateMapper.getResourceExternalPublicationId(logicalName)
    files.set(logicalName, { hash: '', externalPublicationId })
  }
  return { files, updateInfo: new AssetUpdateInfo(download, remove, neededHashes) }
}
