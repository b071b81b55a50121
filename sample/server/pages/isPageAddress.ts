import { existsSync } from 'node:fs'
import { join } from 'node:path'

/**
 * An address that people share, such as "/the-tall-chair/": no file lies there, and no tool of the server.
 * With dots in it and no "/" at its end it asks for a file that is missing.
 */
export const isPageAddress = (path: string, folders: readonly string[]): boolean =>
  /^(\/(?!__|\.)[\w.-]+)+\/*$/.test(path) &&
  /^[^.]*$|\/$/.test(path) &&
  !folders.some((folder) => existsSync(join(folder, path)))
