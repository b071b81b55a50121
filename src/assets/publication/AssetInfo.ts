import type { FileMap } from '@/assets/publication/FileMap'
import { type AssetSource, AssetSources } from '@/core/constants/files/AssetSources'

/** Version, sizes in bytes and source of a publication, taken from its file map. */
export interface AssetInfo {
  version: string
  date: string
  mediaSize: number
  bookSize: number
  totalFiles: number
  source: AssetSource
  isValid: boolean
}

type Priorities = Partial<Record<AssetSource, number>>

/** For reading, files on the device (4 to 2) are preferred to those on the server. */
const readPriorities: Priorities = {
  [AssetSources.FS]: 4,
  [AssetSources.SD_CARD]: 3,
  [AssetSources.LOCAL_DB]: 2,
  [AssetSources.REMOTE]: 1,
}

/** For updates, the copy on the device comes last: it is the one that an update replaces. */
const updatePriorities: Priorities = {
  [AssetSources.SD_CARD]: 4,
  [AssetSources.LOCAL_DB]: 3,
  [AssetSources.REMOTE]: 2,
  [AssetSources.FS]: 1,
}

export const isValidMap = ({ version, date }: FileMap): boolean => Boolean(version && date)

export function createAssetInfo(fileMap: FileMap): AssetInfo {
  const { version = '', date = '', mediaSize = 0, bookSize = 0, assets, source } = fileMap
  const totalFiles = new Set(Object.values(assets).flat()).size
  return { version, date, mediaSize, bookSize, totalFiles, source, isValid: isValidMap(fileMap) }
}

const isSameVersionAndSource = (a: AssetInfo, b: AssetInfo): boolean =>
  Boolean(a.version) && a.version === b.version && a.date === b.date && a.source === b.source

const isNewer = (a: AssetInfo, b: AssetInfo): boolean =>
  a.version !== b.version && Date.parse(a.date) > Date.parse(b.date)

/**
 * Creates a function that prefers `a` if its source has the higher priority, or if it is newer. One of these reasons is
 * enough. Therefore `a` can be preferred to `b` and `b` to `a`, so the function cannot be used for sorting.
 * `chooseFileMaps` shows what follows from this.
 */
const createComparator =
  (priorities: Priorities) =>
  (a: AssetInfo, b: AssetInfo): number => {
    if (isSameVersionAndSource(a, b)) return 0
    const hasHigherPriority = (priorities[a.source] ?? 0) > (priorities[b.source] ?? 0)
    return hasHigherPriority || isNewer(a, b) ? 1 : -1
  }

/** Returns a number above 0 if the publication should be read from `a` rather than from `b`. */
export const compareReadSources = createComparator(readPriorities)

/** Returns a number above 0 if the publication should be updated to `a` rather than to `b`. */
export const compareUpdateSources = createComparator(updatePriorities)
