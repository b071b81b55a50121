import {
  type AssetInfo,
  compareReadSources,
  compareUpdateSources,
  createAssetInfo,
  isValidMap,
} from '@/assets/publication/AssetInfo'
import type { FileMap } from '@/assets/publication/FileMap'

/**
 * Returns the file map that `compare` prefers. Two file maps can each be preferred to the other, one because of its
 * source and one because of its date. In this case, the first one in the list is returned.
 */
function findPreferredMap(
  fileMaps: FileMap[],
  compare: (a: AssetInfo, b: AssetInfo) => number,
): FileMap | undefined {
  const [first, ...others] = fileMaps
  return others.reduce(
    (best, next) => (best && compare(createAssetInfo(best), createAssetInfo(next)) > 0 ? best : next),
    first,
  )
}

/**
 * Chooses the file map for reading the publication and the one for updating it. A publication that is on the device is
 * read there, even if the server has a newer version. It is updated to the server's version, unless its own is newer.
 * This requires that the candidates from the device come first. Returns undefined if no file map is valid.
 */
export function chooseFileMaps(candidates: FileMap[]): { readMap: FileMap; updateMap: FileMap } | undefined {
  const valid = candidates.filter(isValidMap)
  const readMap = findPreferredMap(valid, compareReadSources)
  const updateMap = findPreferredMap(valid, compareUpdateSources)
  return readMap && updateMap && { readMap, updateMap }
}
