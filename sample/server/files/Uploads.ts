import { randomUUID } from 'node:crypto'
import { existsSync, mkdirSync } from 'node:fs'
import { readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

/** The files that users have uploaded. Their names are random, because anyone who knows a name can load the file. */
export interface Uploads {
  /** Stores a file and returns its name. */
  add: (bytes: Buffer) => Promise<string>
  read: (name: string) => Promise<Buffer | undefined>
  remove: (name: string) => Promise<void>
}

const isUploadName = (name: string): boolean => /^[0-9a-f-]{36}$/.test(name)

/** Opens the folder with the uploaded files. Without a folder, they are stored in memory. */
export function openUploads(folder?: string): Uploads {
  const filesInMemory = new Map<string, Buffer>()
  if (folder) mkdirSync(folder, { recursive: true })
  const getPath = (name: string): string => join(folder ?? '', name)
  return {
    async add(bytes) {
      const name = randomUUID()
      if (folder) await writeFile(getPath(name), bytes)
      else filesInMemory.set(name, bytes)
      return name
    },
    async read(name) {
      if (!folder) return filesInMemory.get(name)
      return isUploadName(name) && existsSync(getPath(name)) ? readFile(getPath(name)) : undefined
    },
    async remove(name) {
      filesInMemory.delete(name)
      if (folder && isUploadName(name)) await rm(getPath(name), { force: true })
    },
  }
}
