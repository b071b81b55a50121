import { sanitize } from '@/core/sanitize'
import { safeWebLink } from '@/core/SafeMarkup'
import type { LearnersEntry } from '@/dictionary/offline/LearnersEntry'

/** These fields identify an entry in comparisons and requests, so they must stay unchanged. */
const ID_FIELDS = ['id', 'dictionaryId', 'dictType']

function sanitizeTexts<Value>(value: Value): Value {
  if (typeof value === 'string') return sanitize(value) as Value
  if (Array.isArray(value)) return value.map(sanitizeTexts) as Value
  if (typeof value !== 'object' || value === null) return value
  const fields = Object.entries(value).map(([name, field]) => [
    name,
    ID_FIELDS.includes(name) ? field : sanitizeTexts(field),
  ])
  return Object.fromEntries(fields) as Value
}

/** Makes the texts of an entry safe for `v-html`. The id stays unchanged, and `title` is its safe form. */
export function sanitizeEntry<Entry extends LearnersEntry>(entry: Entry): Entry & { title: string } {
  const safeEntry = { ...sanitizeTexts(entry), title: sanitize(entry.id) }
  // A URL is not HTML, so the original one is checked instead of sanitized.
  const imageUrl = entry.learnersTermInfo?.artRef
  if (safeEntry.learnersTermInfo) safeEntry.learnersTermInfo.artRef = imageUrl && safeWebLink(imageUrl)
  return safeEntry
}
