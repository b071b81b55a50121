import { existsSync } from 'node:fs'
import { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { AssetType } from '@/core/constants/files/AssetTypes'
import type { Publication } from './Publication'
import { getAssetSize } from './getAssetSize'

export const fileMapName = 'publication.json'

export interface FileMap {
  version: string
  date: string
  mediaSize: number
  bookSize: number
  map: Record<string, string>
  assets: Record<AssetType, string[]>
}

const formatDate = (time: number): string => `${new Date(time).toISOString().slice(0, 19)}Z`

/**
 * Returns the date of a version. A new version always gets a later date than the previous one, even if the clock is
 * wrong.
 */
export function getVersionDate(
  version: string,
  previous: Pick<FileMap, 'version' | 'date'> | undefined,
): string {
  if (!previous) return formatDate(Date.now())
  if (previous.version === version) return previous.date
  return formatDate(Math.max(Date.now(), Date.parse(previous.date) + 1000))
}

export function createFileMap({ version, files }: Publication<unknown>, date: string): FileMap {
  const listNames = (asset: AssetType): string[] =>
    files.filter((file) => file.asset === asset).map(({ name }) => name)
  return {
    version,
    date,
    mediaSize: getAssetSize(files, 'audio'),
    bookSize: getAssetSize(files, 'content'),
    map: Object.fromEntries(files.map(({ name, hash }) => [name, hash])),
    assets: {
      content: listNames('content'),
      cover: listNames('cover'),
      image: listNames('image'),
      audio: listNames('audio'),
      alignment: listNames('alignment'),
    },
  }
}

/**
 * Writes a file under a temporary name and then renames it. So no process can read an incomplete file, and two
 * processes can write the same file at the same time.
 */
export async function writeFileAtomically(path: string, content: string | Buffer): Promise<void> {
  const temporaryPath = `${path}.${process.pid}.new`
  await writeFile(temporaryPath, content)
  await rename(temporaryPath, path)
}

/**
 * Writes the files of a publication, then the file map that lists them, and then deletes files that are no longer
 * listed.
 */
export async function writePublication(folder: string, publication: Publication<unknown>): Promise<void> {
  await mkdir(folder, { recursive: true })
  const mapPath = join(folder, fileMapName)
  const previous = existsSync(mapPath) ? (JSON.parse(await readFile(mapPath, 'utf8')) as FileMap) : undefined
  for (const { hash, bytes } of publication.files) {
    const path = join(folder, hash)
    if (!existsSync(path)) await writeFileAtomically(path, Buffer.isBuffer(bytes) ? bytes : bytes())
  }
  await writeFileAtomically(
    mapPath,
    JSON.stringify(createFileMap(publication, getVersionDate(publication.version, previous))),
  )
  const usedNames = new Set([fileMapName, ...publication.files.map(({ hash }) => hash)])
  for (const name of await readdir(folder)) {
    if (!usedNames.has(name) && !name.endsWith('.new')) await rm(join(folder, name), { force: true })
  }
}
