import type { AssetType } from '@/core/constants/files/AssetTypes'
import type { PublicationFile } from './Publication'

/** Returns the size of all files of one type in bytes. Files that are only created on request don't count. */
export const getAssetSize = (files: PublicationFile[], kind: AssetType): number =>
  files.reduce(
    (size, { asset, bytes }) => size + (asset === kind && Buffer.isBuffer(bytes) ? bytes.length : 0),
    0,
  )
