import { MaterialTypes, type MaterialType } from '@/core/constants/materials/MaterialTypes'
import { getLogger } from '@/core/logging/Logger'
import { type Material, MaterialsFactory } from '@/materials/records/MaterialsFactory'
import { toInTextLocator } from '@/materials/records/toInTextLocator'
import { createLookup } from '@/reader/publication/createLookup'

interface StoredRecord {
  note?: string | null
  paragraphId?: string
  start?: string
  /** That of an essay task holds its paragraph, that of a test is its paragraph. */
  locator?: string | { paragraphId?: string }
  testType?: string
}

const logger = getLogger('MaterialsUtils')

const getTaskParagraph = ({ locator }: StoredRecord): string | undefined =>
  typeof locator === 'object' ? locator.paragraphId : undefined

const getTestParagraph = ({ locator }: StoredRecord): string | undefined =>
  typeof locator === 'string' ? locator : undefined

/** Where each kind says to which paragraph it belongs. */
const paragraphOf: Partial<Record<MaterialType, (record: StoredRecord) => string | undefined>> = {
  [MaterialTypes.PARA_NOTE]: ({ paragraphId }) => paragraphId,
  [MaterialTypes.ANNOTATION]: ({ start }) => toInTextLocator(start).prefixedParagraphId,
  [MaterialTypes.ESSAY_TASK]: getTaskParagraph,
  [MaterialTypes.QUIZ]: getTestParagraph,
  [MaterialTypes.FLASHCARD]: getTestParagraph,
}

function findType(record: StoredRecord): MaterialType | undefined {
  if (typeof record.note === 'string') {
    return record.paragraphId ? MaterialTypes.PARA_NOTE : MaterialTypes.ANNOTATION
  }
  return getTaskParagraph(record) ? MaterialTypes.ESSAY_TASK : (record.testType as MaterialType)
}

/** The records of stored materials by paragraph. The first one tells what kind all of them are. */
export function setMaterialsByParaId(materials: readonly object[]): Record<string, Material[]> {
  const byParagraph = createLookup<Material[]>()
  const [first] = materials
  const type = first && findType(first)
  const getParagraph = type && paragraphOf[type]
  if (first && !getParagraph) {
    logger.warn(`Unsupported materials - ${JSON.stringify(materials, null, 2)}`)
  }
  if (!getParagraph) return byParagraph
  for (const material of materials) {
    const record = MaterialsFactory.createMaterialByType({ material, type })
    if (record) (byParagraph[getParagraph(material) ?? ''] ??= []).push(record)
  }
  return byParagraph
}
