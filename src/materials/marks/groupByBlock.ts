import { getLogger } from '@/core/logging/Logger'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import { MaterialsFactory, type Material } from '@/materials/records/MaterialsFactory'
import { createLookup } from '@/reader/publication/createLookup'

const logger = getLogger('Annotation')

type Kind<T> = abstract new (...given: never[]) => T

function createMaterial<T extends Material>(material: StoredMaterial, kind: Kind<T>): T | undefined {
  const { id, type } = material
  try {
    const created = MaterialsFactory.createMaterialByType({ material, type: type as string | undefined })
    if (created instanceof kind) return created
    logger.warn(`Get unsupported material type ${type} id: ${id}`)
  } catch (error) {
    logger.warn(`The stored material ${id} cannot be read: ${error}`)
  }
  return undefined
}

/** The records of stored materials, each block's in their stored order. What cannot be read is left out. */
export function initMaterialsByBlockId<T extends Material & { blockId: string }>(
  materials: StoredMaterial[],
  kind: Kind<T>,
  place: (material: T) => T = (material) => material,
): Record<string, T[]> {
  const blocks = createLookup<T[]>()
  for (const stored of materials) {
    const material = createMaterial(stored, kind)
    if (!material) continue
    const placed = place(material)
    const block = (blocks[placed.blockId] ??= [])
    block.push(placed)
  }
  return blocks
}

/** Behind everything that starts at the same place or before. */
export function indexToAddAnnotation<T>(
  list: readonly T[],
  added: T,
  offsetOf: (entry: T) => number,
): number {
  const index = list.findIndex((entry) => offsetOf(entry) > offsetOf(added))
  return index < 0 ? list.length : index
}
