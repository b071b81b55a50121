import { getLogger } from '@/core/logging/Logger'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { Material } from '@/materials/records/createMaterialByType'
import { MaterialsFactory } from '@/materials/records/MaterialsFactory'
import { createLookup } from '@/reader/publication/createLookup'

const logger = getLogger('Annotation')

type MaterialClass<T> = abstract new (...args: never[]) => T

/** Returns undefined and logs a warning if the record is damaged or contains another type of material. */
function createMaterial<T extends Material>(
  material: StoredMaterial,
  materialClass: MaterialClass<T>,
): T | undefined {
  const { id, type } = material
  try {
    const created = MaterialsFactory.createMaterialByType({ material, type: type as string | undefined })
    if (created instanceof materialClass) return created
    logger.warn(`Get unsupported material type ${type} id: ${id}`)
  } catch (error) {
    logger.warn(`The stored material ${id} cannot be read: ${error}`)
  }
  return undefined
}

/**
 * Creates materials from stored records, and groups them by block id. Leaves out records that cannot be read.
 * @param toCurrentBlock Moves a material to its current block before it is added to a group.
 */
export function initMaterialsByBlockId<T extends Material & { blockId: string }>(
  materials: StoredMaterial[],
  materialClass: MaterialClass<T>,
  toCurrentBlock: (material: T) => T = (material) => material,
): Record<string, T[]> {
  const blocks = createLookup<T[]>()
  for (const stored of materials) {
    const material = createMaterial(stored, materialClass)
    if (!material) continue
    const moved = toCurrentBlock(material)
    const block = (blocks[moved.blockId] ??= [])
    block.push(moved)
  }
  return blocks
}

/**
 * Returns the index for a new entry in a list that is sorted by offset. Entries with the same offset stay before it.
 */
export function indexToAddAnnotation<T>(
  list: readonly T[],
  added: T,
  getOffset: (entry: T) => number,
): number {
  const index = list.findIndex((entry) => getOffset(entry) > getOffset(added))
  return index < 0 ? list.length : index
}
