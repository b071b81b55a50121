import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { AssetType } from '@/core/constants/files/AssetTypes'

/** The name under which a file is stored, usually its hash. The file can be in the folder of another publication. */
export type StoredFile = string | { fileHash: string; externalPublicationId?: string }

/** The content of "publication.json". */
export interface FileMapFile {
  version?: string
  date?: string
  /** Size of the audio files in bytes. */
  mediaSize?: number
  /** Size of the text files in bytes. */
  bookSize?: number
  /** Stored files by logical name, such as "index.json". Only names in `assets` belong to the publication. */
  map: Record<string, StoredFile>
  /** Logical names by asset type. */
  assets: Partial<Record<AssetType, string[]>>
  type?: string
  generation?: number
}

/** A file map with the source from which it was read. */
export interface FileMap extends FileMapFile {
  source: AssetSource
  /** The unchanged JSON, which is stored on the device with a download. */
  original?: unknown
}
