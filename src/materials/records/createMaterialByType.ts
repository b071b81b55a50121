import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { AnnotationMaterial, type AnnotationSource } from '@/materials/records/AnnotationMaterial'
import { BookmarkMaterial } from '@/materials/records/BookmarkMaterial'
import { EssayTaskMaterial } from '@/materials/records/EssayTaskMaterial'
import { NoteHashtagMaterial } from '@/materials/records/NoteHashtagMaterial'
import { ParaNoteMaterial } from '@/materials/records/ParaNoteMaterial'
import { FlashcardMaterial, QuizMaterial } from '@/materials/records/TestMaterial'

const materialClasses = {
  [MaterialTypes.ANNOTATION]: AnnotationMaterial,
  [MaterialTypes.PARA_NOTE]: ParaNoteMaterial,
  [MaterialTypes.QUIZ]: QuizMaterial,
  [MaterialTypes.ESSAY_TASK]: EssayTaskMaterial,
  [MaterialTypes.FLASHCARD]: FlashcardMaterial,
  [MaterialTypes.BOOKMARK]: BookmarkMaterial,
  [MaterialTypes.NOTE_HASHTAG]: NoteHashtagMaterial,
}

export type Material = InstanceType<(typeof materialClasses)[keyof typeof materialClasses]>

const oldAnnotationFields = ['blockId', 'start', 'end', 'note', 'category']

/** Recognises annotations that were stored before materials had a type. */
const hasOldAnnotationFormat = (material: object): boolean =>
  oldAnnotationFields.every((field) => Object.hasOwn(material, field)) && !Object.hasOwn(material, 'type')

const hasMaterialClass = (type = ''): type is keyof typeof materialClasses =>
  Object.hasOwn(materialClasses, type)

/**
 * Creates a material from its stored record. The caller passes the type, because some records do not contain it.
 * Returns undefined if the type is unknown.
 */
export function createMaterialByType({
  material,
  type,
}: {
  material: object
  type?: string
}): Material | undefined {
  if (hasOldAnnotationFormat(material)) {
    // The caller's record gets the missing type as well. No caller depends on this at present.
    Object.assign(material, { type: MaterialTypes.ANNOTATION })
    return new AnnotationMaterial(material as AnnotationSource)
  }
  if (!hasMaterialClass(type)) return undefined
  const MaterialClass = materialClasses[type] as new (source: object) => Material
  return new MaterialClass(material)
}
