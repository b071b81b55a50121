import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { AssetType } from '@/core/constants/files/AssetTypes'

/** The name under which a file is stored; some lie in the folder of another publication. */
export type StoredFile = string | { fileHash: string; externalPublicationId?: string }

/** "publication.json": only the names that stand in `assets` are files of the publication. */
export interface FileMapFile {
  version?: string
  date?: string
  /** In bytes. */
  mediaSize?: number
  bookSize?: number
  map: Record<string, StoredFile>
  assets: Partial<Record<AssetType, string[]>>
  type?: string
  generation?: number
}

/** With the place where it was read. */
export interface FileMap extends FileMapFile {
  source: AssetSource
  /** As it was published, for the copy on the device. */
  original?: unknown
}
