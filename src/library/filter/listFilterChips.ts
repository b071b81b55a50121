import { localize } from '@/i18n/LocalizationService'
import { compareNames } from '@/library/catalogue/compareNames'
import type { FilterProps } from '@/library/catalogue/searching/countFilterProps'
import { findActiveLevelRange, type FilterChoices } from '@/library/filter/FilterChoices'

export interface FilterChip {
  id: string
  label: string
  counter: number
  /** The choices without this one. */
  choicesAfterRemoval: Partial<FilterChoices>
}

interface ChipSettings {
  counts: FilterProps
  allLevels: readonly number[]
  /** A genre that is the page itself cannot be taken away. */
  hasGenres: boolean
}

/** One chip for each choice but the words. */
export function listFilterChips(
  { genres, durations, levelRange: levels, audio, offline }: FilterChoices,
  { counts, allLevels: scale, hasGenres }: ChipSettings,
): FilterChip[] {
  const { filterProps, filterPropsWithoutDurations } = counts
  const chips: FilterChip[] = (hasGenres ? genres.toSorted(compareNames) : []).map((genre) => ({
    id: genre,
    label: genre,
    counter: filterProps.genres[genre] ?? 0,
    choicesAfterRemoval: { genres: genres.filter((other) => other !== genre) },
  }))
  const range = findActiveLevelRange(levels, scale)
  if (range) {
    const [low, high] = range
    const inRange = scale.filter((level) => low <= level && level <= high)
    chips.push({
      id: 'd-range',
      label: `${localize('LibraryFilter.section.level')} ${low === high ? low : `${low} - ${high}`}`,
      counter: inRange.reduce((sum, level) => sum + (filterProps.difficulties[level] ?? 0), 0),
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
