import { existsSync } from 'node:fs'
import { mkdir, readdir, readFile, rm } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { zipObject } from 'es-toolkit'
import { buildDictionary } from '../dictionary/buildDictionary'
import { buildCollection, type CollectionInfo } from './buildCollection'
import { buildPublication } from './buildPublication'
import { buildText } from './buildText'
import { createBlockIds, type PublishedTexts } from './createBlockIds'
import { createCoverFiles } from './createImageFiles'
import type { BookEntry, CollectionEntry } from './Publication'
import { readWork } from './readWork'
import { digest } from './createStoredFile'
import { fileMapName, writePublication, writeFileAtomically, type FileMap } from './writePublication'

/** The catalogue entries of each language. A book that belongs to a collection is only listed there. */
export type Catalogue = Record<string, (BookEntry | CollectionEntry)[]>

/**
 * The published works and collections, by the name of their folder. The list is stored for the next run of the program.
 */
export type PublishedList = Record<string, PublishedItem>

interface PublishedItem {
  /** A hash of the files from which the publication was built. */
  source: string
  entry: BookEntry | CollectionEntry
  /** Missing for a collection. */
  texts?: PublishedTexts
}

const worksFolder = resolve(import.meta.dirname, '..')
/** The publications contain offsets that this script calculates, so they are built again when it changes. */
const offsetsScript = resolve(import.meta.dirname, '../../../src/reader/text/stableOffsets.ts')
export const listName = 'published.json'
export const catalogueName = 'library.json'

async function digestFolder(folder: string, suffix = ''): Promise<string> {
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
  const collectionItemIds = new Set(
    entries.flatMap((entry) => (isBook(entry) ? [] : entry.items.map(({ id }) => id))),
  )
  const catalogue: Catalogue = {}
  for (const entry of entries) {
    if (!collectionItemIds.has(entry.id)) (catalogue[entry.language] ??= []).push(entry)
  }
  return catalogue
}

/** Publishes the works whose source files have changed. Returns all works, also the unchanged ones. */
async function publishWorks(
  target: string,
  works: string,
  previousList: PublishedList,
): Promise<PublishedList> {
  const programHash = digest(await digestFolder(import.meta.dirname, '.ts'), await readFile(offsetsScript))
  const list: PublishedList = {}
  for (const name of await readdir(works)) {
    const folder = join(works, name)
    if (!existsSync(join(folder, 'book.json'))) continue
    const source = digest(programHash, await digestFolder(folder))
    const previous = previousList[name]
    if (previous?.source === source) {
      list[name] = previous
      continue
    }
    const work = await readWork(folder, name)
    const blockIds = createBlockIds(work.blocks, previous?.texts)
    const publication = await buildPublication(name, work, buildText(work, blockIds))
    await writePublication(join(target, name), publication)
    const texts = zipObject(
      blockIds,
      work.blocks.map(({ text }) => text),
    )
    list[name] = { source, entry: publication.entry, texts }
    // If the program is interrupted, it doesn't have to write this publication again.
    await writeFileAtomically(join(target, listName), JSON.stringify({ ...previousList, ...list }))
  }
  return list
}

/** Publishes the collections that have changed. Returns all collections, also the unchanged ones. */
async function publishCollections(
  target: string,
  works: string,
  previousList: PublishedList,
  publishedWorks: PublishedList,
): Promise<PublishedList> {
  const list: PublishedList = {}
  for (const info of await readJson<CollectionInfo[]>(join(works, 'collections.json'), [])) {
    const items = info.items.map((name) => publishedWorks[name]?.entry).filter(isBook)
    if (!items.length) continue
    const covers = await createCoverFiles(await readFile(join(works, `${info.slug}.png`)))
    const collection = buildCollection(info, items, covers)
    list[info.slug] = { source: collection.version, entry: collection.entry }
    if (previousList[info.slug]?.source === collection.version) continue
    await writePublication(join(target, info.slug), collection)
  }
  return list
}

/** Builds the dictionary, which is quick, and writes it only if it has changed. Returns the names of what it wrote. */
async function publishDictionary(target: string): Promise<string[]> {
  const dictionary = buildDictionary()
  const folder = join(target, dictionary.id)
  const published = await readJson<Partial<FileMap>>(join(folder, fileMapName), {})
  if (published.version === dictionary.version) return []
  await writePublication(folder, dictionary)
  return [dictionary.id]
}

/**
 * Writes the publications of all works whose source files have changed, and the catalogue. Returns the names of the
 * publications that it wrote.
 */
export async function publishLibrary(target: string, works = worksFolder): Promise<string[]> {
  await mkdir(target, { recursive: true })
  const previousList = await readJson<PublishedList>(join(target, listName), {})
  const publishedWorks = await publishWorks(target, works, previousList)
  const collections = await publishCollections(target, works, previousList, publishedWorks)
  const list = { ...publishedWorks, ...collections }
  const writtenNames = Object.keys(list).filter((name) => list[name]?.source !== previousList[name]?.source)
  if (existsSync(join(works, 'dictionary'))) writtenNames.push(...(await publishDictionary(target)))

  const removedNames = Object.keys(previousList).filter((name) => !list[name])
  for (const name of removedNames) await rm(join(target, name), { recursive: true, force: true })

  const entries = Object.values(list).map(({ entry }) => entry)
  await writeFileAtomically(join(target, catalogueName), JSON.stringify(toCatalogue(entries)))
  await writeFileAtomically(join(target, listName), JSON.stringify(list))
  return writtenNames
}
