import { randomUUID } from 'node:crypto'
import { existsSync, mkdirSync } from 'node:fs'
import { readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

/** Files that users have sent, by a name that nobody can guess. */
export interface Uploads {
  add: (bytes: Buffer) => Promise<string>
  read: (name: string) => Promise<Buffer | undefined>
  remove: (name: string) => Promise<void>
}

const isUploadName = (name: string): boolean => /^[0-9a-f-]{36}$/.test(name)

export function openUploads(folder?: string): Uploads {
  const files = new Map<string, Buffer>()
  if (folder) mkdirSync(folder, { recursive: true })
  const pathOf = (name: string): string => join(folder ?? '', name)
  return {
    async add(bytes) {
      const name = randomUUID()
      if (folder) await writeFile(pathOf(name), bytes)
      else files.set(name, bytes)
      return name
    },
    async read(name) {
      if (!folder || !isUploadName(name)) return files.get(name)
      return existsSync(pathOf(name)) ? readFile(pathOf(name)) : undefined
    },
    async remove(name) {
      files.delete(name)
      if (folder && isUploadName(name)) await rm(pathOf(name), { force: true })
    },
  }
}
