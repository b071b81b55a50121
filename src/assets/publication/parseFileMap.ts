import type { FileMap, FileMapFile, StoredFile } from '@/assets/publication/FileMap'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import { AssetTypes } from '@/core/constants/files/AssetTypes'
import { getLogger } from '@/core/logging/Logger'
import { isUnsafeName } from '@/core/utilities/isUnsafeName'

/** Files that the application never reads. */
const UNUSED_FILES = ['wordIds.json', 'wordIdsMap.json']

const logger = getLogger('parseFileMap')

function hasUnsafeName(file: StoredFile): boolean {
  if (typeof file === 'string') return isUnsafeName(file)
  return isUnsafeName(file.fileHash) || isUnsafeName(file.externalPublicationId ?? '')
}

/**
 * Removes files from the map and from its lists. Only lists that change are copied: long books have thousands of
 * files, and the text is only shown after this function has returned.
 */
function removeFilesFromMap(fileMap: FileMap, removed: ReadonlySet<string>): FileMap {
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

/**
 * Converts the content of a "publication.json". The names of stored files become parts of paths, so names that would
 * lead out of the publication's folder are removed.
 */
export function parseFileMap(content: unknown, source: AssetSource): FileMap {
  const fileMap = { ...(content as FileMapFile), source }
  const unsafe = Object.keys(fileMap.map).filter((name) => hasUnsafeName(fileMap.map[name] ?? ''))
  if (unsafe.length)
    logger.warn(`The file map of version ${fileMap.version} contains unsafe file names: ${unsafe}`)
  return removeFilesFromMap(fileMap, new Set(unsafe))
}

/**
 * Removes files that this device does not need, so that they are not downloaded: `UNUSED_FILES`, and each cover and
 * image in the other format. Publications contain them as ".webp" and ".png"; `coverExtension` is the one that this
 * browser uses.
 */
export function removeUnusedFiles(fileMap: FileMap, coverExtension: string): FileMap {
  const { [AssetTypes.COVER]: covers, [AssetTypes.IMAGE]: images } = fileMap.assets
  if (!covers || !images) throw new Error('The file map has no list of covers or images')
  const unused = [...covers, ...images].filter((name) => !name.includes(coverExtension))
  return removeFilesFromMap(fileMap, new Set([...unused, ...UNUSED_FILES]))
}
