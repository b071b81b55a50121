import type { AssetType } from '@/core/constants/files/AssetTypes'
import type { PublicationFile } from './Publication'

/** Bytes of the files of one kind; sound that is made when asked for counts nothing. */
export const sizeOfAssets = (files: PublicationFile[], kind: AssetType): number =>
  files.reduce(
    (size, { asset, bytes }) => size + (asset === kind && Buffer.isBuffer(bytes) ? bytes.length : 0),
    0,
  )
