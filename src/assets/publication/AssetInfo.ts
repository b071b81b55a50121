import type { FileMap } from '@/assets/publication/FileMap'
import { type AssetSource, AssetSources } from '@/core/constants/files/AssetSources'

/** What a file map tells about its publication. */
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

/** What lies nearest is read. */
const readPriorities: Priorities = {
  [AssetSources.FS]: 4,
  [AssetSources.SD_CARD]: 3,
  [AssetSources.LOCAL_DB]: 2,
  [AssetSources.REMOTE]: 1,
}

/** Updates come from where publications are made. */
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

const isSame = (a: AssetInfo, b: AssetInfo): boolean =>
  Boolean(a.version) && a.version === b.version && a.date === b.date && a.source === b.source

const isNewer = (a: AssetInfo, b: AssetInfo): boolean =>
  a.version !== b.version && Date.parse(a.date) > Date.parse(b.date)

const compareBy =
  (priorities: Priorities) =>
  (a: AssetInfo, b: AssetInfo): number => {
    if (isSame(a, b)) return 0
    const priorityOf = ({ source }: AssetInfo): number => priorities[source] ?? 0
    return priorityOf(a) > priorityOf(b) || isNewer(a, b) ? 1 : -1
  }

/** Above 0 when `a` is to be read rather than `b`. */
export const compareReadSources = compareBy(readPriorities)

/** Above 0 when `a` is to be updated to rather than `b`. */
export const compareUpdateSources = compareBy(updatePriorities)
