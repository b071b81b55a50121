import { createHash } from 'node:crypto'
import { extname } from 'node:path'
import type { AssetType } from '@/core/constants/files/AssetTypes'
import type { FileBytes, PublicationFile } from './Publication'

export const digest = (...contents: (string | Buffer)[]): string => {
  const hash = createHash('sha1')
  for (const content of contents) hash.update(content)
  return hash.digest('hex').slice(0, 20)
}

/** A file named after its contents, or after what they will be made from. */
export function storedFile(
  asset: AssetType,
  name: string,
  bytes: FileBytes | string,
  madeFrom = typeof bytes === 'function' ? name : bytes,
): PublicationFile {
  return {
    name,
    asset,
    hash: `${digest(madeFrom)}${extname(name)}`,
    bytes: typeof bytes === 'string' ? Buffer.from(bytes) : bytes,
  }
}
