import { existsSync } from 'node:fs'
import { join } from 'node:path'

function decodePath(path: string): string {
  try {
    return decodeURI(path)
  } catch {
    return ''
  }
}

/**
 * An address that people share, such as "/the-tall-chair/", in any script: no file lies there, and no tool of the
 * server. With dots in it and no "/" at its end it asks for a file that is missing.
 */
export function isPageUrl(path: string, folders: readonly string[]): boolean {
  const readable = decodePath(path)
  return (
    /^(\/(?!__|\.)[\p{L}\p{M}\p{N}_.-]+)+\/*$/u.test(readable) &&
    /^[^.]*$|\/$/.test(readable) &&
    !folders.some((folder) => existsSync(join(folder, readable)))
  )
}
