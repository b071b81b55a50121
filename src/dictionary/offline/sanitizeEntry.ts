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
  const safeEntry = sanitizeTexts(entry)
  const { learnersTermInfo: info } = safeEntry
  const artRef = entry.learnersTermInfo?.artRef
  return {
    ...safeEntry,
    title: sanitize(entry.id),
    ...(info && { learnersTermInfo: { ...info, artRef: artRef && safeWebLink(artRef) } }),
  }
}
