import { createHash } from 'node:crypto'
import { mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { xor } from 'es-toolkit'
import { replaceFile } from './replaceFile'
import type { StudyMaterials } from './SampleState'

export interface StudyMaterialStore {
  /** As they were written last. */
  readonly savedMaterials: StudyMaterials[]
  save: (materials: StudyMaterials[]) => void
}

/** Those of each user lie in a file of their own: they may be large, and others would wait while they are written. */
export function openStudyMaterials(folder: string): StudyMaterialStore {
  mkdirSync(folder, { recursive: true })
  const pathOf = (userId: string): string =>
    join(folder, `${createHash('sha256').update(userId).digest('hex')}.json`)
  let kept = readdirSync(folder)
    .filter((name) => name.endsWith('.json'))
    .flatMap((name) => JSON.parse(readFileSync(join(folder, name), 'utf8')) as StudyMaterials[])
  return {
    get savedMaterials() {
      return kept
    },
    save(materials) {
      for (const userId of new Set(xor(kept, materials).map((changed) => changed.userId))) {
        const own = materials.filter((entry) => entry.userId === userId)
        if (own.length) replaceFile(pathOf(userId), JSON.stringify(own))
        else rmSync(pathOf(userId), { force: true })
      }
      kept = materials
    },
  }
}
