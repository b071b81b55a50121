import { escapeText, safeWebLink } from '@/core/SafeMarkup'
import type { WikiExplanation } from '@/dictionary/lookup/ExploreData'

/** Returns the HTML of the note that the user can create from a Wikipedia article, or "" if there is no article. */
export function createWikiNote({ term, fullExplanation, wikiUrl }: Partial<WikiExplanation>): string {
  if (!term) return ''
  const text = fullExplanation?.trim()
  const url = escapeText(safeWebLink(wikiUrl ?? '') ?? '')
  return [
    `<p>${escapeText(term)}</p>`,
    text && `<p>${escapeText(text)}</p>`,
    url && `<a href="${url}">${url}</a>`,
  ]
    .filter(Boolean)
    .join('')
}
