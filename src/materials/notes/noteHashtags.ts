import { isEqual } from 'es-toolkit'
import type { NoteHashtag } from '@/materials/records/NoteHashtagMaterial'

/** Only stored ones have an id. */
export type ChosenHashtag = Pick<NoteHashtag, 'name'> & Partial<NoteHashtag>

const isNamed =
  (name: string) =>
  (tag: ChosenHashtag): boolean =>
    tag.name === name

const namesOf = (tags: readonly ChosenHashtag[]): string[] => tags.map(({ name }) => name)

/** A new one gets its id when it is stored. */
export const areSameHashtags = (tags: readonly ChosenHashtag[], others: readonly ChosenHashtag[]): boolean =>
  isEqual(namesOf(tags), namesOf(others))

/**
 * The tags after a change of the choice, whose last entry is the newest one: a typed text or a tag.
 * A name is never chosen twice, and one that exists already is the same tag.
 */
export function normalizeHashtags(
  chosen: (ChosenHashtag | string)[],
  options: ChosenHashtag[],
  limit: number,
): ChosenHashtag[] {
  const tags: ChosenHashtag[] = []
  for (const entry of chosen) {
    const name = (typeof entry === 'string' ? entry : entry.name).trim()
    if (!name || tags.length >= limit || tags.some(isNamed(name))) continue
    tags.push(options.find(isNamed(name)) ?? (typeof entry === 'string' ? { name } : { ...entry, name }))
  }
  return tags
}

/** What the menu offers for the typed text, without the new tag that it would make. */
export function listMatchingHashtags(
  options: ChosenHashtag[],
  chosen: ChosenHashtag[],
  typed: string,
): ChosenHashtag[] {
  const start = typed.trim().toLowerCase()
  return options.filter(({ name }) => name.toLowerCase().startsWith(start) && !chosen.some(isNamed(name)))
}
