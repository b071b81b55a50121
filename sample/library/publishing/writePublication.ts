import { existsSync } from 'node:fs'
import { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { AssetType } from '@/core/constants/files/AssetTypes'
import type { Publication } from './Publication'
import { sizeOfAssets } from './sizeOfAssets'

export const fileMapName = 'publication.json'

export interface FileMap {
  version: string
  date: string
  mediaSize: number
  bookSize: number
  map: Record<string, string>
  assets: Record<AssetType, string[]>
}

const toSecond = (time: number): string => `${new Date(time).toISOString().slice(0, 19)}Z`

/** A new version is later than the one before it, whatever the clock says. */
export function versionDate(version: string, earlier: Pick<FileMap, 'version' | 'date'> | undefined): string {
  if (!earlier) return toSecond(Date.now())
  if (earlier.version === version) return earlier.date
  return toSecond(Math.max(Date.now(), Date.parse(earlier.date) + 1000))
}

export function fileMap({ version, files }: Publication<unknown>, date: string): FileMap {
  const names = (asset: AssetType): string[] =>
    files.filter((file) => file.asset === asset).map(({ name }) => name)
  return {
    version,
    date,
    mediaSize: sizeOfAssets(files, 'audio'),
    bookSize: sizeOfAssets(files, 'content'),
    map: Object.fromEntries(files.map(({ name, hash }) => [name, hash])),
    assets: {
      content: names('content'),
      cover: names('cover'),
      image: names('image'),
      audio: names('audio'),
      alignment: names('alignment'),
    },
  }
}

/** A reader never sees half a file, and two programs that write the same one do not disturb each other. */
export async function writeWhole(path: string, content: string | Buffer): Promise<void> {
  const unfinished = `${path}.${process.pid}.new`
  await writeFile(unfinished, content)
  await rename(unfinished, path)
}

/** Writes the files first and the map that names them last, then removes what no map names any more. */
export async function writePublication(folder: string, publication: Publication<unknown>): Promise<void> {
  await mkdir(folder, { recursive: true })
  const mapPath = join(folder, fileMapName)
  const earlier = existsSync(mapPath) ? (JSON.parse(await readFile(mapPath, 'utf8')) as FileMap) : undefined
  for (const { hash, bytes } of publication.files) {
    const path = join(folder, hash)
    if (!existsSync(path)) await writeWhole(path, Buffer.isBuffer(bytes) ? bytes : bytes())
  }
  await writeWhole(mapPath, JSON.stringify(fileMap(publication, versionDate(publication.version, earlier))))
  const used = new Set([fileMapName, ...publication.files.map(({ hash }) => hash)])
  for (const name of await readdir(folder)) {
    if (!used.has(name) && !name.endsWith('.new')) await rm(join(folder, name), { force: true })
  }
}
