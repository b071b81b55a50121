/*
 * Turns a compilation's server record into complete meta data, with defaults for most missing
 * fields. The name comes from `title`, and the number of paragraphs is the number of excerpts,
 * without sections. The reading time is computed from the word count, so a `readingTime` in the
 * record has no effect: 700 words give 300,000 ms.
 */
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { estimateReadingTime } from '@/core/utilities/readingTime'
import { getSelectionsCount } from '@/library/records/getSelectionsCount'
import type { PublicationFields } from '@/library/records/PublicationFields'
import type { CompilationMeta } from '@/library/records/PublicationMeta'

/**
 * Only `_id` is required, which is why it is the one text without a fallback.
 */
type RemoteCompilation = Partial<PublicationFields> & { _id: string }

/** Creates the meta data of a compilation from its record on the server. */
export const createCompilationMeta = (record: RemoteCompilation): CompilationMeta => ({
  id: record._id,
  type: PublicationTypes.COMPILATION,
  name: record.title ?? '',
  default: record.default ?? false,
  author: record.author ?? '',
  category: record.category ?? '',
  level: record.level ?? '',
  description: record.description ?? '',
  audio: record.audio ?? false,
  modifiedAt: record.modifiedAt,
  language: 'en',
  toc: [],
  wordsCount: record.wordsCount ?? 0,
  readingTime: Math.round(estimateReadingTime(record.wordsCount ?? 0)),
  paragraphsNumber: getSelectionsCount(record.items),
  coverFileName: record.coverFileName,
})
