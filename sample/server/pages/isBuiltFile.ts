import { existsSync } from 'node:fs'
import { join } from 'node:path'

/** Whether the build has written this file. Its name changes with its content, so browsers can cache it for ever. */
export const isBuiltFile = (path: string, folders: readonly string[]): boolean =>
  /^\/assets\/(?:[\w-]+\/)*[\w.-]+$/.test(path) && folders.some((folder) => existsSync(join(folder, path)))
