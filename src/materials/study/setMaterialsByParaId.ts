import { MaterialTypes, type MaterialType } from '@/core/constants/materials/MaterialTypes'
import { getLogger } from '@/core/logging/Logger'
import type { Material } from '@/materials/records/createMaterialByType'
import { MaterialsFactory } from '@/materials/records/MaterialsFactory'
import { toInTextLocator } from '@/materials/records/toInTextLocator'
import { createLookup } from '@/reader/publication/createLookup'

interface StoredRecord {
  note?: string | null
  paragraphId?: string
  start?: string
  /** For an essay task, an object that contains the `paraId`. For a test, the `paraId` itself. */
  locator?: string | { paragraphId?: string }
  testType?: string
}

const logger = getLogger('MaterialsUtils')

const getEssayTaskParaId = ({ locator }: StoredRecord): string | undefined =>
  typeof locator === 'object' ? locator.paragraphId : undefined

const getTestParaId = ({ locator }: StoredRecord): string | undefined =>
  typeof locator === 'string' ? locator : undefined

/** Functions that return the `paraId` of a record, by its type. */
const paraIdGetters: Partial<Record<MaterialType, (record: StoredRecord) => string | undefined>> = {
  [MaterialTypes.PARA_NOTE]: ({ paragraphId }) => paragraphId,
  [MaterialTypes.ANNOTATION]: ({ start }) => toInTextLocator(start).prefixedParagraphId,
  [MaterialTypes.ESSAY_TASK]: getEssayTaskParaId,
  [MaterialTypes.QUIZ]: getTestParaId,
  [MaterialTypes.FLASHCARD]: getTestParaId,
}

/** Derives the type of a stored record from its fields, because not all records contain it. */
function findMaterialType(record: StoredRecord): MaterialType | undefined {
  if (typeof record.note === 'string') {
    return record.paragraphId ? MaterialTypes.PARA_NOTE : MaterialTypes.ANNOTATION
  }
  return getEssayTaskParaId(record) ? MaterialTypes.ESSAY_TASK : (record.testType as MaterialType)
}

/**
 * Converts stored materials to the records of the application, grouped by paragraph. All materials must have the same
 * type, which is derived from the first one. Despite the name, this function does not change the store.
 */
export function setMaterialsByParaId(materials: readonly object[]): Record<string, Material[]> {
  const materialsByParaId = createLookup<Material[]>()
  const [first] = materials
  const type = first && findMaterialType(first)
  const getParaId = type && paraIdGetters[type]
  if (first && !getParaId) {
    logger.warn(`Unsupported materials - ${JSON.stringify(materials, null, 2)}`)
  }
  if (!getParaId) return materialsByParaId
  for (const material of materials) {
    const record = MaterialsFactory.createMaterialByType({ material, type })
    if (record) (materialsByParaId[getParaId(material) ?? ''] ??= []).push(record)
  }
  return materialsByParaId
}
