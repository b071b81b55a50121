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
 * Whether a path belongs to a page of the application, such as "/the-tall-chair/". Users share such URLs. The path
 * can contain letters of any script. It must not lead to a file, or start with "__" or "." like internal paths of the
 * development server. With a dot and without a slash at its end, it is the path of a missing file.
 */
export function isPageUrl(path: string, folders: readonly string[]): boolean {
  const decodedPath = decodePath(path)
  return (
    /^(\/(?!__|\.)[\p{L}\p{M}\p{N}_.-]+)+\/*$/u.test(decodedPath) &&
    /^[^.]*$|\/$/.test(decodedPath) &&
    !folders.some((folder) => existsSync(join(folder, decodedPath)))
  )
}
