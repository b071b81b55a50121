const MAX_WORDS = 4
const surroundingPunctuation = /^[.,:;?!()[\]{}<>\-“”‘’]+|[.,:;?!()[\]{}<>\-“”‘’]+$/g

/** Also removes typographic apostrophes inside a word: "don’t" becomes "dont". */
const removePunctuation = (word: string): string =>
  word.replace(surroundingPunctuation, '').replace(/[‘’]/g, '')

/**
 * Returns the first word of the selected text, and all of its words as a phrase. Both are "" if there are more than
 * four words, because such a text cannot be looked up.
 */
export function splitSelection(selectedText: string): { word: string; phrase: string } {
  const words = selectedText.trim().split(/\s+/).map(removePunctuation)
  if (words.length > MAX_WORDS) return { word: '', phrase: '' }
  return { word: words[0] ?? '', phrase: words.join(' ').trim() }
}
