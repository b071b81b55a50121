import { existsSync } from 'node:fs'
import { join } from 'node:path'

/** Whether the build has also written a version of this file that is compressed with Brotli. */
export const hasBrotliFile = (path: string, folders: readonly string[]): boolean =>
  /^\/(?:assets|fonts)\/(?:[\w-]+\/)*[\w.-]+$/.test(path) &&
  folders.some((folder) => existsSync(join(folder, `${path}.br`)))
