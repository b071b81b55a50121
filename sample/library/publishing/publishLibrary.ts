import { existsSync } from 'node:fs'
import { mkdir, readdir, readFile, rm } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { buildDictionary } from '../dictionary/buildDictionary'
import { buildCollection, type CollectionInfo } from './buildCollection'
import { buildPublication } from './buildPublication'
import { drawCover } from './drawPictures'
import type { BookEntry, CollectionEntry } from './Publication'
import { readWork } from './readWork'
import { digest } from './storedFile'
import { fileMapName, writePublication, writeWhole, type FileMap } from './writePublication'

/** The catalogue by language; the books of a collection stand in the collection only. */
export type Catalogue = Record<string, (BookEntry | CollectionEntry)[]>

interface Published {
  /** What the publication was made from. */
  source: string
  entry: BookEntry | CollectionEntry
}

const worksFolder = resolve(import.meta.dirname, '..')
/** The reader counts offsets with it too. */
const offsetCounter = resolve(import.meta.dirname, '../../../src/reader/text/stableOffsets.ts')
const listName = 'published.json'
export const catalogueName = 'library.json'

async function digestOfFolder(folder: string, suffix = ''): Promise<string> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true })
  const paths = entries
    .filter((entry) => entry.isFile() && entry.name.endsWith(suffix))
    .map((entry) => join(entry.parentPath, entry.name))
    .sort()
  const contents = await Promise.all(paths.map((path) => readFile(path)))
  return digest(...paths.flatMap((path, index) => [path.slice(folder.length), contents[index] ?? '']))
}

const readJson = async <T>(path: string, missing: T): Promise<T> =>
  existsSync(path) ? (JSON.parse(await readFile(path, 'utf8')) as T) : missing

const isBook = (entry: BookEntry | CollectionEntry | undefined): entry is BookEntry => entry?.type === 'Book'

function toCatalogue(entries: (BookEntry | CollectionEntry)[]): Catalogue {
  const collected = new Set(
    entries.flatMap((entry) => (isBook(entry) ? [] : entry.items.map(({ id }) => id))),
  )
  const catalogue: Catalogue = {}
  for (const entry of entries) {
    if (!collected.has(entry.id)) (catalogue[entry.language] ??= []).push(entry)
  }
  return catalogue
}

/** Quickly made, so it is made each time and written when it has changed. */
async function publishDictionary(target: string): Promise<string[]> {
  const dictionary = buildDictionary()
  const folder = join(target, dictionary.id)
  const published = await readJson<Partial<FileMap>>(join(folder, fileMapName), {})
  if (published.version === dictionary.version) return []
  await writePublication(folder, dictionary)
  return [dictionary.id]
}

/**
 * Writes the publications of all works whose sources have changed, and the catalogue.
 * Gives the names of those that were written.
 */
export async function publishLibrary(target: string, works = worksFolder): Promise<string[]> {
  await mkdir(target, { recursive: true })
  const program = digest(await digestOfFolder(import.meta.dirname, '.ts'), await readFile(offsetCounter))
  const earlier = await readJson<Record<string, Published>>(join(target, listName), {})
  const current: Record<string, Published> = {}
  const written: string[] = []
  const keepList = () => writeWhole(join(target, listName), JSON.stringify({ ...earlier, ...current }))

  const folders = await readdir(works, { withFileTypes: true })
  for (const name of folders.filter((entry) => entry.isDirectory()).map((entry) => entry.name)) {
    const folder = join(works, name)
    if (!existsSync(join(folder, 'book.json'))) continue
    const source = digest(program, await digestOfFolder(folder))
    const published = earlier[name]
    if (published?.source === source) {
      current[name] = published
      continue
    }
    const publication = await buildPublication(name, await readWork(folder, name))
    await writePublication(join(target, name), publication)
    current[name] = { source, entry: publication.entry }
    written.push(name)
    await keepList()
  }

  for (const info of await readJson<CollectionInfo[]>(join(works, 'collections.json'), [])) {
    const items = info.items.map((item) => current[item]?.entry).filter(isBook)
    if (!items.length) continue
    const covers = await drawCover(await readFile(join(works, `${info.slug}.png`)))
    const collection = buildCollection(info, items, covers)
    current[info.slug] = { source: collection.version, entry: collection.entry }
    if (earlier[info.slug]?.source === collection.version) continue
    await writePublication(join(target, info.slug), collection)
    written.push(info.slug)
  }

  if (existsSync(join(works, 'dictionary'))) written.push(...(await publishDictionary(target)))

  for (const name of Object.keys(earlier)) {
    if (!current[name]) await rm(join(target, name), { recursive: true, force: true })
  }
  const entries = Object.values(current).map(({ entry }) => entry)
  await writeWhole(join(target, catalogueName), JSON.stringify(toCatalogue(entries)))
  await writeWhole(join(target, listName), JSON.stringify(current))
  return written
}
