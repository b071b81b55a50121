import type { TocEntry } from '@/assets/BookMetaFile'
import { getPublishDate } from '@/library/records/getPublishDate'
import type { BookMeta } from '@/library/records/PublicationMeta'

/** The details of the open book that panels and menus show. */
export interface BookInfoView extends Pick<
  BookMeta,
  | 'id'
  | 'name'
  | 'level'
  | 'cover'
  | 'author'
  | 'authorList'
  | 'difficulty'
  | 'category'
  | 'readingTime'
  | 'shortDescription'
> {
  isAudioBook: boolean
  /** Whether the title contains the author's name, which is then not shown next to it. Always false for books. */
  isAuthorInTitle: boolean
  version: string
  date: string
  toc: TocEntry[]
}

export const createBookInfoView = (meta: BookMeta): BookInfoView => ({
  id: meta.fileName,
  name: meta.name,
  level: meta.level,
  cover: meta.cover,
  author: meta.author,
  authorList: meta.authorList,
  difficulty: meta.difficulty,
  isAudioBook: Boolean(meta.audio),
  category: meta.category,
  readingTime: meta.readingTime,
  shortDescription: meta.shortDescription || meta.description,
  isAuthorInTitle: false,
  version: meta.publish?.version?.value ?? '',
  date: getPublishDate(meta.date),
  toc: meta.toc ?? [],
})
