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
 * Whether a path belongs to a page of the application, such as "/the-tall-chair/". Users share such URLs. The path can
 * contain letters of any script. These paths do not belong to a page:
 * - paths of existing files
 * - paths with a part that starts with "__" or ".", like internal paths of the development server
 * - paths such as "/missing.png", which contain a dot and do not end with a slash: the file does not exist
 */
export function isPageUrl(path: string, folders: readonly string[]): boolean {
  const decodedPath = decodePath(path)
  return (
    /^(\/(?!__|\.)[\p{L}\p{M}\p{N}_.-]+)+\/*$/u.test(decodedPath) &&
    /^[^.]*$|\/$/.test(decodedPath) &&
    !folders.some((folder) => existsSync(join(folder, decodedPath)))
  )
}
