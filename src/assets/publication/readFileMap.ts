import type { FileMap, FileMapFile, StoredFile } from '@/assets/publication/FileMap'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import { AssetTypes } from '@/core/constants/files/AssetTypes'
import { getLogger } from '@/core/logging/Logger'
import { isUnsafeName } from '@/core/utilities/isUnsafeName'

const UNUSED_FILES = ['wordIds.json', 'wordIdsMap.json']

const logger = getLogger('readFileMap')

function leadsElsewhere(file: StoredFile): boolean {
  if (typeof file === 'string') return isUnsafeName(file)
  return isUnsafeName(file.fileHash) || isUnsafeName(file.externalPublicationId ?? '')
}

/** A long book has thousands of files, and its text waits for this: what stays is not built anew. */
function removeFiles(fileMap: FileMap, removed: ReadonlySet<string>): FileMap {
  if (!removed.size) return fileMap
  const names = [...removed]
  const lists = Object.entries(fileMap.assets).map(([type, list]) => [
    type,
    names.some((name) => list.includes(name)) ? list.filter((name) => !removed.has(name)) : list,
  ])
  const map = { ...fileMap.map }
  for (const name of names) delete map[name]
  return { ...fileMap, assets: Object.fromEntries(lists), map }
}

/** Stored names become paths: a file whose name leads out of its folder is none. */
export function readFileMap(content: unknown, source: AssetSource): FileMap {
  const fileMap = { ...(content as FileMapFile), source }
  const unsafe = Object.keys(fileMap.map).filter((name) => leadsElsewhere(fileMap.map[name] ?? ''))
  if (unsafe.length) logger.warn(`File map of version ${fileMap.version} names unsafe files: ${unsafe}`)
  return removeFiles(fileMap, new Set(unsafe))
}

/** Leaves out the pictures that this device does not show, and what nobody reads. */
export function keepUsedFiles(fileMap: FileMap, coverExtension: string): FileMap {
  const { [AssetTypes.COVER]: covers, [AssetTypes.IMAGE]: images } = fileMap.assets
  if (!covers || !images) throw new Error('The file map has no list of covers or images')
  const unused = [...covers, ...images].filter((name) => !name.includes(coverExtension))
  return removeFiles(fileMap, new Set([...unused, ...UNUSED_FILES]))
}
