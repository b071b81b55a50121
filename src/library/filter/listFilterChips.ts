import { localize } from '@/i18n/LocalizationService'
import { compareNames } from '@/library/catalogue/compareNames'
import type { FilterProps } from '@/library/catalogue/searching/countBooksPerChoice'
import { findActiveLevelRange, type FilterChoices } from '@/library/filter/FilterChoices'

export interface FilterChip {
  id: string
  label: string
  /** The number of books. */
  counter: number
  /** The choices that change when the user removes the chip. */
  choicesAfterRemoval: Partial<FilterChoices>
}

interface ChipSettings {
  counts: FilterProps
  /** The levels of all books, in ascending order. */
  allLevels: readonly number[]
  /** False on a genre page, where the user cannot remove the genre. */
  hasGenres: boolean
}

/** Returns a chip for each selected filter, but not for the search text. */
export function listFilterChips(
  { genres, durations, levelRange, audio, offline }: FilterChoices,
  { counts, allLevels, hasGenres }: ChipSettings,
): FilterChip[] {
  const { filterProps, filterPropsWithoutDurations } = counts
  const chips: FilterChip[] = (hasGenres ? genres.toSorted(compareNames) : []).map((genre) => ({
    id: genre,
    label: genre,
    counter: filterProps.genres[genre] ?? 0,
    choicesAfterRemoval: { genres: genres.filter((other) => other !== genre) },
  }))
  const activeRange = findActiveLevelRange(levelRange, allLevels)
  if (activeRange) {
    const [low, high] = activeRange
    const selectedLevels = allLevels.filter((level) => low <= level && level <= high)
    chips.push({
      id: 'd-range',
      label: `${localize('LibraryFilter.section.level')} ${low === high ? low : `${low} - ${high}`}`,
      counter: selectedLevels.reduce((sum, level) => sum + (filterProps.difficulties[level] ?? 0), 0),
      choicesAfterRemoval: { levelRange: null },
    })
  }
  for (const id of durations) {
    chips.push({
      id,
      label: localize(`LibraryFilter.duration.${id}`),
      counter: filterPropsWithoutDurations.durations[id] ?? 0,
      choicesAfterRemoval: { durations: durations.filter((other) => other !== id) },
    })
  }
  if (audio) {
    const label = localize('LibraryFilter.level.audio')
    chips.push({ id: 'with-audio', label, counter: filterProps.audio, choicesAfterRemoval: { audio: false } })
  }
  if (offline) {
    const label = localize('LibraryFilter.level.offline')
    chips.push({
      id: 'offline',
      label,
      counter: filterProps.offline,
      choicesAfterRemoval: { offline: false },
    })
  }
  return chips
}
