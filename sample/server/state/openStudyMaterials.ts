import { createHash } from 'node:crypto'
import { mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { xor } from 'es-toolkit'
import { replaceFile } from './replaceFile'
import type { StudyMaterials } from './SampleState'

export interface StudyMaterialStore {
  /** The materials that were saved last. */
  readonly savedMaterials: StudyMaterials[]
  save: (materials: StudyMaterials[]) => void
}

/**
 * Stores the study materials of each user in a separate file. They can be large, and other requests wait while a file
 * is written.
 */
export function openStudyMaterials(folder: string): StudyMaterialStore {
  mkdirSync(folder, { recursive: true })
  const getPath = (userId: string): string =>
    join(folder, `${createHash('sha256').update(userId).digest('hex')}.json`)
  let savedMaterials = readdirSync(folder)
    .filter((name) => name.endsWith('.json'))
    .flatMap((name) => JSON.parse(readFileSync(join(folder, name), 'utf8')) as StudyMaterials[])
  return {
    get savedMaterials() {
      return savedMaterials
    },
    save(materials) {
      // The objects that are in only one of the lists: a changed item is a new object.
      const changedMaterials = xor(savedMaterials, materials)
      for (const userId of new Set(changedMaterials.map((changed) => changed.userId))) {
        const ownMaterials = materials.filter((entry) => entry.userId === userId)
        if (ownMaterials.length) replaceFile(getPath(userId), JSON.stringify(ownMaterials))
        else rmSync(getPath(userId), { force: true })
      }
      savedMaterials = materials
    },
  }
}
