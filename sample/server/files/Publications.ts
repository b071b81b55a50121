import { existsSync, readFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Publication } from '../../library/publishing/Publication'
import { buildSpecimen, isSpecimen } from '../../library/specimen/buildSpecimen'
import { catalogueName, type Catalogue } from '../../library/publishing/publishLibrary'
import { digest } from '../../library/publishing/createStoredFile'
import { createFileMap, fileMapName, getVersionDate } from '../../library/publishing/writePublication'

export interface Publications {
  getCatalogue: () => Catalogue
  replaceCatalogue: (catalogue: Catalogue) => void
  /** Changes when the catalogue does. */
  getCatalogueHash: () => string
  /** A file of a publication, undefined when there is none. */
  read: (id: string, name: string) => Promise<Buffer | undefined>
  /** Serves a publication from memory; `listed` puts it into the catalogue too. */
  add: (publication: Publication, listed: boolean) => void
}

/** The publications that lie in a folder, and those that were added since the start. */
export function openPublications(folder: string): Publications {
  const added = new Map<string, Map<string, Publication['files'][number]['bytes']>>()
  let catalogue = JSON.parse(readFileSync(join(folder, catalogueName), 'utf8')) as Catalogue
  let hash = digest(JSON.stringify(catalogue))
  const replaceCatalogue = (next: Catalogue): void => {
    catalogue = next
    hash = digest(JSON.stringify(next))
  }

  function add(publication: Publication, listed: boolean): void {
    const { id, entry, files, version } = publication
    const map = Buffer.from(JSON.stringify(createFileMap(publication, getVersionDate(version, undefined))))
    added.set(id, new Map([[fileMapName, map], ...files.map(({ hash, bytes }) => [hash, bytes] as const)]))
    if (!listed) return
    const others = (catalogue[entry.language] ?? []).filter((other) => other.id !== id)
    replaceCatalogue({ ...catalogue, [entry.language]: [...others, entry] })
  }

  return {
    getCatalogue: () => catalogue,
    replaceCatalogue,
    getCatalogueHash: () => hash,
    async read(id, name) {
      if (isSpecimen(id) && !added.has(id)) add(await buildSpecimen(id), false)
      const files = added.get(id)
      if (files) {
        const bytes = files.get(name)
        return typeof bytes === 'function' ? bytes() : bytes
      }
      const path = join(folder, id, name)
      return existsSync(path) ? readFile(path) : undefined
    },
    add,
  }
}
