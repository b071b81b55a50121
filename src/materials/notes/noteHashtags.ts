import { isEqual } from 'es-toolkit'
import type { NoteHashtag } from '@/materials/records/NoteHashtagMaterial'

/** A hashtag that the user has chosen for a note. A new one gets its id when the note is saved. */
export type ChosenHashtag = Pick<NoteHashtag, 'name'> & Partial<NoteHashtag>

const hasName =
  (name: string) =>
  (hashtag: ChosenHashtag): boolean =>
    hashtag.name === name

const getNames = (hashtags: readonly ChosenHashtag[]): string[] => hashtags.map(({ name }) => name)

/** Compares only the names, because new hashtags have no id yet. */
export const areSameHashtags = (
  hashtags: readonly ChosenHashtag[],
  others: readonly ChosenHashtag[],
): boolean => isEqual(getNames(hashtags), getNames(others))

/**
 * Converts the entries of the hashtag field to hashtags. Entered text is a string. Leaves out repeated names, and
 * everything after the first `limit` hashtags. An entered name that exists already becomes the existing hashtag.
 */
export function normalizeHashtags(
  entries: (ChosenHashtag | string)[],
  existing: ChosenHashtag[],
  limit: number,
): ChosenHashtag[] {
  const hashtags: ChosenHashtag[] = []
  for (const entry of entries) {
    const name = (typeof entry === 'string' ? entry : entry.name).trim()
    if (!name || hashtags.length >= limit || hashtags.some(hasName(name))) continue
    hashtags.push(existing.find(hasName(name)) ?? (typeof entry === 'string' ? { name } : { ...entry, name }))
  }
  return hashtags
}

/** Returns the existing hashtags that start with the entered text and are not chosen yet. */
export function listMatchingHashtags(
  existing: ChosenHashtag[],
  chosen: ChosenHashtag[],
  enteredText: string,
): ChosenHashtag[] {
  const start = enteredText.trim().toLowerCase()
  return existing.filter(({ name }) => name.toLowerCase().startsWith(start) && !chosen.some(hasName(name)))
}
