const LONGEST_PHRASE = 4
const around = /^[\n.,:;?!()[\]{}<>\-“”‘’]+|[\n.,:;?!()[\]{}<>\-“”‘’]+$/g

const cleanToken = (token: string): string => token.replace(around, '').replace(/[‘’]/g, '').trim()

/** The first word of a short selection, and all of its words. */
export function splitSelection(selectedText: string): { word: string; phrase: string } {
  const tokens = selectedText.trim().split(/\s+/).map(cleanToken)
  if (tokens.length > LONGEST_PHRASE) return { word: '', phrase: '' }
  return { word: tokens[0] ?? '', phrase: tokens.join(' ').trim() }
}
