/*
 * Reduces the meta data of a compilation to what its header needs. The language serves only to
 * find the writing direction and is not passed on. The description must be a string, even if
 * empty, because its length is read without a check.
 */
import { getDirection } from '@/core/utilities/writingDirection'
import type { CompilationMeta } from '@/library/records/PublicationMeta'
import type { CompilationMetaView } from '@/library/records/PublicationMetaView'

export const createCompilationMetaView = (meta: CompilationMeta): CompilationMetaView => ({
  id: meta.id,
  type: meta.type,
  direction: getDirection(meta.language),
  name: meta.name,
  author: meta.author,
  category: meta.category,
  level: meta.level,
  description: meta.description,
  showDescription: meta.description.length,
  audio: meta.audio,
  readingTime: meta.readingTime,
  modifiedAt: meta.modifiedAt,
  paragraphsNumber: meta.paragraphsNumber,
  coverFileName: meta.coverFileName,
})
