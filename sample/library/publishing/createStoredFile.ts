import { createHash } from 'node:crypto'
import { extname } from 'node:path'
import type { AssetType } from '@/core/constants/files/AssetTypes'
import type { FileBytes, PublicationFile } from './Publication'

export const digest = (...contents: (string | Buffer)[]): string => {
  const hash = createHash('sha1')
  for (const content of contents) hash.update(content)
  return hash.digest('hex').slice(0, 20)
}

/**
 * Creates a file that is stored under a hash of its contents. If `bytes` is a function, the contents don't exist yet.
 * The name is then a hash of `hashSource`.
 */
export function createStoredFile(
  asset: AssetType,
  name: string,
  bytes: FileBytes | string,
  hashSource = typeof bytes === 'function' ? name : bytes,
): PublicationFile {
  return {
    name,
    asset,
    hash: `${digest(hashSource)}${extname(name)}`,
    bytes: typeof bytes === 'string' ? Buffer.from(bytes) : bytes,
  }
}
