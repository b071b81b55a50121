/*
 * Reduces the meta data of a book to what its header needs, and derives the writing direction from
 * the language.
 */
import { getDirection } from '@/core/utilities/writingDirection'
import type { BookMeta } from '@/library/records/PublicationMeta'
import type { BookMetaView } from '@/library/records/PublicationMetaView'

export function createBookMetaView(meta: BookMeta): BookMetaView {
  const {
    type,
    name,
    author,
    authorList,
    category,
    language,
    level,
    genres,
    audio,
    readingTime,
    difficulty,
    mediaSize,
  } = meta
  // `||` instead of `??` matters here: an empty short description must also give way to the long
  // one. The length below is taken from the text chosen here, so both always match.
  const description = meta.shortDescription || meta.description
  return {
    id: meta.fileName,
    type,
    language,
    direction: getDirection(language),
    name,
    author,
    authorList,
    category,
    level,
    genres,
    description,
    showDescription: description?.length ?? 0,
    audio,
    readingTime,
    difficulty,
    mediaSize,
  }
}
