import { existsSync } from 'node:fs'
import { join } from 'node:path'

/** The build has written a smaller one beside it. */
export const hasBrotliFile = (path: string, folders: readonly string[]): boolean =>
  /^\/(?:assets|fonts)\/(?:[\w-]+\/)*[\w.-]+$/.test(path) &&
  folders.some((folder) => existsSync(join(folder, `${path}.br`)))
