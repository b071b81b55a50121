import { sanitize } from '@/core/sanitize'
import { safeWebLink } from '@/core/SafeMarkup'
import type { LearnersEntry } from '@/dictionary/offline/LearnersEntry'

/** What names an entry is compared and asked for as it came. */
const PLAIN_FIELDS = ['id', 'dictionaryId', 'dictType']

function sanitizeTexts<Value>(value: Value): Value {
  if (typeof value === 'string') return sanitize(value) as Value
  if (Array.isArray(value)) return value.map(sanitizeTexts) as Value
  if (typeof value !== 'object' || value === null) return value
  const fields = Object.entries(value).map(([name, field]) => [
    name,
    PLAIN_FIELDS.includes(name) ? field : sanitizeTexts(field),
  ])
  return Object.fromEntries(fields) as Value
}

/** The texts of an entry are drawn as markup: this is where they arrive. */
export function sanitizeEntry<Entry extends LearnersEntry>(entry: Entry): Entry & { title: string } {
  const safe = sanitizeTexts(entry)
  const { learnersTermInfo: info } = safe
  const artRef = entry.learnersTermInfo?.artRef
  return {
    ...safe,
    title: sanitize(entry.id),
    ...(info && { learnersTermInfo: { ...info, artRef: artRef && safeWebLink(artRef) } }),
  }
}
