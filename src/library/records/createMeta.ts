import type { BookMetaFile } from '@/assets/BookMetaFile'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { authorFormatting } from '@/library/records/authorFormatting'
import { readAuthorList } from '@/library/records/readAuthorList'
import { readCovers } from '@/library/records/readCovers'
import type { BookMeta } from '@/library/records/PublicationMeta'

/** The meta of a book from its file "meta.json". */
export const createMeta = ({ author_list, trimmed_silence, ...file }: BookMetaFile): BookMeta => ({
  ...file,
  id: file.fileName,
  type: PublicationTypes.BOOK,
  slug: file.slug ?? '',
  author: authorFormatting(file.author),
  authorList: readAuthorList(file.authorList ?? author_list),
  cover: readCovers(file.cover),
  assetsSource: '',
  bookHasTrimmedSilence: trimmed_silence ?? true,
  isServer: file.isServer ?? false,
})
