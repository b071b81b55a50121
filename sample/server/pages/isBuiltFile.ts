import { existsSync } from 'node:fs'
import { join } from 'node:path'

/** Its name changes with its content, so that a browser may keep it for good. */
export const isBuiltFile = (path: string, folders: readonly string[]): boolean =>
  /^\/assets\/(?:[\w-]+\/)*[\w.-]+$/.test(path) && folders.some((folder) => existsSync(join(folder, path)))
