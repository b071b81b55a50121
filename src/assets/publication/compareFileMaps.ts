import type { AssetMapper } from '@/assets/publication/AssetMapper'
import { AssetUpdateInfo, type AssetUpdateItem } from '@/assets/publication/AssetUpdateInfo'
import type { ContentTable } from '@/assets/publication/ContentTable'
import { type AssetSource, AssetSources } from '@/core/constants/files/AssetSources'
import type { AssetType } from '@/core/constants/files/AssetTypes'

/** What is stored under a logical name; the contents tables tell where it lies. */
export interface FileRecord {
  hash: string
  externalPublicationId: string
}

export interface Comparison {
  files: Map<string, FileRecord>
  updateInfo: AssetUpdateInfo
}

/** The first table that holds the file tells its source; what none holds is on the server. */
export const findSource = (tables: ContentTable[], hash: string): AssetSource =>
  tables.find((table) => table.hasFile(hash))?.source ?? AssetSources.REMOTE

function* listFiles(mapper: AssetMapper): Generator<[assetName: AssetType, logicalName: string]> {
  for (const [assetName, names] of Object.entries(mapper.getAssetsMap())) {
    for (const name of names) yield [assetName as AssetType, name]
  }
}

/** What differs between the map by which the publication is read and the one to update to. */
export function compareFileMaps(
  publicationId: string,
  readMapper: AssetMapper,
  updateMapper: AssetMapper,
  tables: ContentTable[],
): Comparison {
  const files = new Map<string, FileRecord>()
  const download: AssetUpdateItem[] = []
  const remove: AssetUpdateItem[] = []

  for (const [assetName, logicalName] of listFiles(readMapper)) {
    const hash = readMapper.getResource(logicalName) ?? ''
    const newHash = updateMapper.getResource(logicalName) ?? ''
    const externalPublicationId = readMapper.getResourceExternalPublicationId(logicalName)
    files.set(logicalName, { hash, externalPublicationId })
    if (hash === newHash) continue
    const [source, newSource] = [findSource(tables, hash), findSource(tables, newHash)]
    // Both lie on the device when an update was broken off.
    if (source === newSource && source !== AssetSources.FS) continue
    const item = { publicationId, logicalName, assetName }
    if (newHash && source !== newSource) {
      download.push({ ...item, source: updateMapper.getSourceName(), hash: newHash })
    }
    remove.push({ ...item, source: readMapper.getSourceName(), hash })
  }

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
