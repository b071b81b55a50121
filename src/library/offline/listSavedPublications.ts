import type { StorageSizes } from '@/assets/files/FileAssetDriver'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

export interface SavedPublication {
  id: string
  name: string
  author: string
  /** In megabytes. */
  size: string
  isCompilation: boolean
  coverFileName: string
}

const BYTES_IN_MEGABYTE = 1_048_576

export const formatMegabytes = (bytes: number): string => (bytes / BYTES_IN_MEGABYTE).toFixed(2)

/** Lists the publications on the device that are in the catalogue, the largest first. */
export function listSavedPublications(
  { directories }: StorageSizes,
  getPublicationById: (id: string) => PublicationRecord | null | undefined,
): SavedPublication[] {
  return Object.entries(directories)
    .toSorted(([, a], [, b]) => b.size - a.size)
    .flatMap(([folderName, { size }]) => {
      const record = getPublicationById(folderName)
      if (!record) return []
      const isCompilation = record.type === PublicationTypes.COMPILATION
      const { id, author = '', coverFileName = '' } = record
      const name = (isCompilation ? record.title : record.name) ?? ''
      return { id, name, author, size: formatMegabytes(size), isCompilation, coverFileName }
    })
}
