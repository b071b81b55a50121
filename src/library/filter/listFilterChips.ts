import { localize } from '@/i18n/LocalizationService'
import { compareNames } from '@/library/catalogue/compareNames'
import type { LibraryFilterCounts } from '@/library/catalogue/searching/countBooksPerChoice'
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
  counts: LibraryFilterCounts
  /** The levels of all books, in ascending order. */
  allLevels: readonly number[]
  /** False on a genre page, where the user cannot remove the genre. */
  hasGenres: boolean
}

function createLevelChip(
  [low, high]: readonly [number, number],
  { counts, allLevels }: ChipSettings,
): FilterChip {
  const selectedLevels = allLevels.filter((level) => low <= level && level <= high)
  const bookCounts = selectedLevels.map((level) => counts.filterProps.difficulties[level] ?? 0)
  const levels = low === high ? low : `${low} - ${high}`
  return {
    id: 'd-range',
    label: `${localize('LibraryFilter.section.level')} ${levels}`,
    counter: bookCounts.reduce((sum, bookCount) => sum + bookCount, 0),
    choicesAfterRemoval: { levelRange: null },
  }
}

/** Returns a chip for each selected filter, but not for the search text. */
export function listFilterChips(
  { genres, durations, levelRange, audio, offline }: FilterChoices,
  settings: ChipSettings,
): FilterChip[] {
  const { filterProps, filterPropsWithoutDurations } = settings.counts
  const chips: FilterChip[] = []
  const shownGenres = settings.hasGenres ? genres.toSorted(compareNames) : []
  for (const genre of shownGenres) {
    chips.push({
      id: genre,
      label: genre,
      counter: filterProps.genres[genre] ?? 0,
      choicesAfterRemoval: { genres: genres.filter((other) => other !== genre) },
    })
  }
  const activeLevelRange = findActiveLevelRange(levelRange, settings.allLevels)
  if (activeLevelRange) chips.push(createLevelChip(activeLevelRange, settings))
  for (const id of durations) {
    chips.push({
      id,
      label: localize(`LibraryFilter.duration.${id}`),
      // Until the new search starts, `filterProps` leaves out the books of a duration that was just selected.
      counter: filterPropsWithoutDurations.durations[id] ?? 0,
      choicesAfterRemoval: { durations: durations.filter((other) => other !== id) },
    })
  }
  if (audio) {
    chips.push({
      id: 'with-audio',
      label: localize('LibraryFilter.level.audio'),
      counter: filterProps.audio,
      choicesAfterRemoval: { audio: false },
    })
  }
  if (offline) {
    chips.push({
      id: 'offline',
      label: localize('LibraryFilter.level.offline'),
      counter: filterProps.offline,
      choicesAfterRemoval: { offline: false },
    })
  }
  return chips
}
