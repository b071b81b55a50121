import { existsSync, readFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { PublishedTexts } from '../../library/publishing/createBlockIds'
import { digest } from '../../library/publishing/createStoredFile'
import type { Publication } from '../../library/publishing/Publication'
import {
  catalogueName,
  listName,
  type Catalogue,
  type PublishedList,
} from '../../library/publishing/publishLibrary'
import { createFileMap, fileMapName, getVersionDate } from '../../library/publishing/writePublication'
import { buildSpecimen, isSpecimen } from '../../library/specimen/buildSpecimen'

export interface Publications {
  getCatalogue: () => Catalogue
  replaceCatalogue: (catalogue: Catalogue) => void
  /** Returns a hash that changes with the catalogue. */
  getCatalogueHash: () => string
  /** Returns undefined for a publication without text, and for one that was added with `add`. */
  getPublishedTexts: (id: string) => PublishedTexts | undefined
  /**
   * Reads a file of a publication. `storedName` is its name in the file map, or undefined if the map does not contain
   * the file. Returns undefined if the file does not exist. Specimens, which show all book styles, are built when their
   * first file is read.
   */
  read: (id: string, storedName: string | undefined) => Promise<Buffer | undefined>
  /** Adds a publication, which is only stored in memory. With `isListed`, it is also added to the catalogue. */
  add: (publication: Publication, isListed: boolean) => void
}

/** Opens the folder with the published books. */
export function openPublications(folder: string): Publications {
  /** The files of the publications that were added, by publication id and file name. */
  const filesInMemory = new Map<string, Map<string, Publication['files'][number]['bytes']>>()
  let catalogue = JSON.parse(readFileSync(join(folder, catalogueName), 'utf8')) as Catalogue
  let catalogueHash = digest(JSON.stringify(catalogue))

  function replaceCatalogue(newCatalogue: Catalogue): void {
    catalogue = newCatalogue
    catalogueHash = digest(JSON.stringify(newCatalogue))
  }

  function add(publication: Publication, isListed: boolean): void {
    const { id, entry, files, version } = publication
    // `undefined` means that there is no previous version.
    const fileMap = createFileMap(publication, getVersionDate(version, undefined))
    filesInMemory.set(
      id,
      new Map([
        [fileMapName, Buffer.from(JSON.stringify(fileMap))],
        ...files.map(({ hash, bytes }) => [hash, bytes] as const),
      ]),
    )
    if (!isListed) return
    const otherEntries = (catalogue[entry.language] ?? []).filter((other) => other.id !== id)
    replaceCatalogue({ ...catalogue, [entry.language]: [...otherEntries, entry] })
  }

  return {
    getCatalogue: () => catalogue,
    replaceCatalogue,
    getCatalogueHash: () => catalogueHash,
    getPublishedTexts: (id) =>
      (JSON.parse(readFileSync(join(folder, listName), 'utf8')) as PublishedList)[id]?.texts,
    async read(id, storedName) {
      if (!storedName) return undefined
      if (isSpecimen(id) && !filesInMemory.has(id)) add(await buildSpecimen(id), false)
      const files = filesInMemory.get(id)
      if (files) {
        const bytes = files.get(storedName)
        // Large files are only created when they are requested.
        return typeof bytes === 'function' ? bytes() : bytes
      }
      const path = join(folder, id, storedName)
      return existsSync(path) ? readFile(path) : undefined
    },
    add,
  }
}
