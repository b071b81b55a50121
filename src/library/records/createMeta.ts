import type { BookMetaFile } from '@/assets/BookMetaFile'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { authorFormatting } from '@/library/records/authorFormatting'
import { parseAuthorList } from '@/library/records/parseAuthorList'
import { parseCovers } from '@/library/records/parseCovers'
import type { BookMeta } from '@/library/records/PublicationMeta'

/** Creates the meta data of a book from its file "meta.json". */
export const createMeta = ({ author_list, trimmed_silence, ...file }: BookMetaFile): BookMeta => ({
  ...file,
  id: file.fileName,
  type: PublicationTypes.BOOK,
  slug: file.slug ?? '',
  author: authorFormatting(file.author),
  authorList: parseAuthorList(file.authorList ?? author_list),
  cover: parseCovers(file.cover),
  assetsSource: '',
  bookHasTrimmedSilence: trimmed_silence ?? true,
  isServer: file.isServer ?? false,
})
