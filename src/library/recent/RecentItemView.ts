import { AssetSources, type AssetSource } from '@/core/constants/files/AssetSources'
import type { PublicationFields } from '@/library/records/PublicationFields'
import type { RecentItem, RecentItemType } from '@/library/recent/RecentItem'

interface CommonView {
  /** Each type also contains the id in a field of its own, such as `publicationId`. */
  id: string
  name: string
  /** In ms since the epoch. */
  lastReadingTime: number
}

export interface RecentBookItem extends CommonView {
  publicationType: 'Book'
  publicationId: string
  author: string
  cover?: Record<string, string>
  assetsSource: AssetSource
}

export interface RecentCompilationItem extends CommonView {
  publicationType: 'Compilation'
  compilationId: string
  selectionsCount: number
  wordsCount: number
  coverFileName: string
  default: boolean
}

/** A study class. "Study course" is its older name. */
export interface RecentStudyCourseItem extends CommonView {
  publicationType: 'StudyClass'
  studyClassId: string
  teachers: unknown[]
}

interface ViewByType {
  Book: RecentBookItem
  Compilation: RecentCompilationItem
  StudyClass: RecentStudyCourseItem
}

export type RecentItemView<Type extends RecentItemType = RecentItemType> = ViewByType[Type]

type CatalogueEntry = Partial<PublicationFields>

const viewCreators: {
  [Type in RecentItemType]: (item: RecentItem, record: CatalogueEntry) => ViewByType[Type]
} = {
  Book: ({ id, lastReadingTime }, record) => ({
    publicationType: 'Book',
    id,
    publicationId: id,
    name: record.name ?? '',
    author: record.author ?? '',
    cover: record.cover,
    assetsSource: record.assetsSource ?? AssetSources.REMOTE,
    lastReadingTime,
  }),
  Compilation: ({ id, lastReadingTime }, record) => ({
    publicationType: 'Compilation',
    id,
    compilationId: id,
    name: record.title ?? '',
    selectionsCount: record.selectionsCount ?? 0,
    wordsCount: record.wordsCount ?? 0,
    coverFileName: record.coverFileName ?? '',
    default: record.default ?? false,
    lastReadingTime,
  }),
  StudyClass: ({ id, lastReadingTime }, record) => ({
    publicationType: 'StudyClass',
    id,
    studyClassId: id,
    name: record.name ?? '',
    teachers: record.teachers ?? [],
    lastReadingTime,
  }),
}

/** Adds the data of a publication's catalogue record to a recent item. */
export const createRecentItemView = <Type extends RecentItemType>(
  item: RecentItem & { type: Type },
  record: CatalogueEntry,
): RecentItemView<Type> => viewCreators[item.type](item, record)
