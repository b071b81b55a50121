// Letters that Arabic does not have, such as the Persian چ, are followed by U+200E, an invisible left-to-right mark.
const spellingsOfLetter: Record<string, string[]> = {
  a: ['ا', 'ة', ''],
  b: ['ب'],
  c: ['تش', 'چ\u200E'],
  d: ['د', 'ض', 'ذ'],
  e: ['ا', 'ي', 'ـيه', 'ع', ''],
  f: ['ف'],
  g: ['ج', 'ق', 'غ'],
  h: ['ه', 'ح', 'خ', ''],
  i: ['ي', ''],
  j: ['ج'],
  k: ['ك', 'خ'],
  l: ['ل'],
  m: ['م'],
  n: ['ن'],
  o: ['و', ''],
  p: ['پ\u200E'],
  q: ['ق'],
  r: ['ر'],
  s: ['ث', 'ش', 'س', 'ص'],
  t: ['ث', 'ت', 'ة', 'ط'],
  u: ['و', ''],
  v: ['و', 'ڤ\u200E', 'ڥ\u200E'],
  w: ['و', 'ڤ\u200E', 'ڥ\u200E'],
  x: [''],
  y: ['ي', ''],
  z: ['ذ', 'ظ', 'ز'],
  '\u02BB': ['ع'],
  '\u02BF': ['ع'],
  '\u2018': ['ع'],
  '\u0060': ['ع'],
  '\u02BC': ['ء', 'أ', 'آ', 'إ', 'ئ', 'ؤ'],
  '\u02BE': ['ء', 'أ', 'آ', 'إ', 'ئ', 'ؤ'],
  '\u2019': ['ء', 'أ', 'آ', 'إ', 'ئ', 'ؤ'],
  "'": ['ع', 'ء', 'أ', 'آ', 'إ', 'ئ', 'ؤ'],
}

const spellingsOfGroup: Record<string, string[]> = {
  dh: ['ذ'],
  th: ['ث'],
  sh: ['ش'],
  ch: ['ش', 'تش', 'چ\u200E'],
  kh: ['خ'],
  gh: ['غ'],
  tsh: ['تش', 'چ\u200E'],
  ts: ['تش', 'چ\u200E'],
  tch: ['تش', 'چ\u200E'],
  ei: ['ي', 'ـيه'],
  ai: ['ي', 'ـيه'],
  eh: ['ي', 'ـيه'],
  eih: ['ي', 'ـيه'],
  aih: ['ي', 'ـيه'],
  ee: ['ي'],
  ou: ['و'],
  oo: ['و'],
}

/** Each further letter multiplies the number of candidates. */
const MAX_WORD_LENGTH = 9

/**
 * Returns the Arabic spellings of the letter at this position, and of the letter groups that start there, such as "sh".
 * A group that is the whole word does not count.
 */
function findSpellingsAt(letters: string, position: number): string[] {
  const spellings = [...(spellingsOfLetter[letters.charAt(position)] ?? [])]
  for (let end = position + 2; end <= letters.length && end - position < letters.length; end++) {
    spellings.push(...(spellingsOfGroup[letters.slice(position, end)] ?? []))
  }
  return spellings
}

/** Appends each spelling to each candidate. A letter that repeats the previous one can also be left out. */
const extendCandidates = (candidates: string[], spellings: string[]): string[] => [
  ...new Set(
    candidates.flatMap((candidate) =>
      spellings.flatMap((spelling) =>
        candidate.at(-1) === spelling ? [candidate, candidate + spelling] : [candidate + spelling],
      ),
    ),
  ),
]

/** Of all possible spellings, returns those with the smallest edit distance to the word. */
function findClosestSpellings(word: string): string[] {
  const letters = [...word].filter((letter) => Object.hasOwn(spellingsOfLetter, letter)).join('')
  if (letters.length < 2) return []
  const [first = [], ...others] = Array.from(letters, (_, position) => findSpellingsAt(letters, position))
  if ([first, ...others].every((spellings) => spellings.every((spelling) => !spelling))) return []
  const candidates = others.reduce(extendCandidates, first)
  // The two scripts have no common letter, so the edit distance is the length of the longer text.
  const getEditDistance = (candidate: string) => Math.max(word.length, candidate.length)
  const smallest = candidates.reduce(
    (least, candidate) => Math.min(least, getEditDistance(candidate)),
    Infinity,
  )
  return candidates.filter((candidate) => getEditDistance(candidate) === smallest)
}

/**
 * Returns the possible Arabic spellings of words in Latin letters. For example, "noor" has three: with one letter waw,
 * with two, and without any. Words without a spelling are left out.
 */
export function createArabicSpellings(words: string[]): Map<string, string[]> {
  const found = words
    .filter((word) => word.length <= MAX_WORD_LENGTH)
    .map((word): [string, string[]] => [word, findClosestSpellings(word)])
  return new Map(found.filter(([, spellings]) => spellings.length > 0))
}
