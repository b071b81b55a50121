import { getCategoryLocalizationKey } from '@/i18n/getCategoryLocalizationKey'
import type { PublicationFields } from '@/library/records/PublicationFields'

/** The data that a list shows for each book of a collection. */
export interface LibraryItemView extends Pick<
  PublicationFields,
  'assetsSource' | 'author' | 'name' | 'difficulty' | 'genres' | 'id' | 'cover' | 'readingTime'
> {
  showDifficulty: boolean
  /** The name of the category, not translated. */
  categoryLabel: string
}

export const createLibraryItemView = (item: PublicationFields): LibraryItemView => ({
  assetsSource: item.assetsSource,
  author: item.author,
  name: item.name,
  showDifficulty: false,
  difficulty: item.difficulty,
  genres: item.genres,
  id: item.id,
  categoryLabel: getCategoryLocalizationKey(item.category),
  cover: item.cover,
  readingTime: item.readingTime,
})
