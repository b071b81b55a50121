import { renameSync, writeFileSync } from 'node:fs'

/** Writes a new file, then renames it. After a crash, the file therefore contains either the old or the new text. */
export function replaceFile(path: string, text: string): void {
  writeFileSync(`${path}.new`, text, { mode: 0o600 })
  renameSync(`${path}.new`, path)
}
