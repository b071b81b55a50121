import {
  type AssetInfo,
  compareReadSources,
  compareUpdateSources,
  createAssetInfo,
  isValidMap,
} from '@/assets/publication/AssetInfo'
import type { FileMap } from '@/assets/publication/FileMap'

function choose(fileMaps: FileMap[], compare: (a: AssetInfo, b: AssetInfo) => number): FileMap | undefined {
  const [first, ...others] = fileMaps
  return others.reduce(
    (choice, next) => (choice && compare(createAssetInfo(choice), createAssetInfo(next)) > 0 ? choice : next),
    first,
  )
}

/** The map to read by and the one to update to; none when no map is valid. */
export function chooseFileMaps(candidates: FileMap[]): { readMap: FileMap; updateMap: FileMap } | undefined {
  const valid = candidates.filter(isValidMap)
  const readMap = choose(valid, compareReadSources)
  const updateMap = choose(valid, compareUpdateSources)
  return readMap && updateMap && { readMap, updateMap }
}
