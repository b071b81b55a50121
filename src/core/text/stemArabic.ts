// The rules below use Latin letters for Arabic ones, because a line with both writing directions is hard to read.
const arabicLetters: Record<string, string> = {
  A: 'ا',
  b: 'ب',
  p: 'ة',
  t: 'ت',
  T: 'ط',
  s: 'س',
  f: 'ف',
  l: 'ل',
  m: 'م',
  n: 'ن',
  h: 'ه',
  w: 'و',
  y: 'ي',
  k: 'ك',
  Y: 'ئ',
}

/** Shortens a word if the rule applies to it. Any other word stays unchanged. */
type Rule = (word: string) => string

/** Creates a rule for words that match the whole pattern. Only the groups in parentheses are kept. */
function createRule(pattern: string): Rule {
  const regExp = new RegExp(`^${pattern.replace(/[a-z]/gi, (letter) => arabicLetters[letter] ?? letter)}$`)
  return (word) => regExp.exec(word)?.slice(1).join('') ?? word
}

/** Creates a rule that applies several rules, each to the result of the previous one. So several can shorten a word. */
const combineRules = (...patterns: string[]): Rule => {
  const rules = patterns.map(createRule)
  return (word) => rules.reduce((stem, applyRule) => applyRule(stem), word)
}

/** Letters that are removed from the start of a word with five or six letters. */
const PREFIX = '[lbfswytnAmk]'
/** Letters that are removed from the start of a word with four letters. */
const PREFIX_OF_FOUR = '[lbfswytnAk]'
/** Letters that are removed from the end of a word. */
const SUFFIX = '[phyktAn]'

const removeAffixes = combineRules(
  '(?:kAl|bAl|wll|wAl)(.{3,})',
  '(?:Al|ll)(.{3,})',
  '(.{3,})(?:tmA|hmA|tAn|tyn|kmA)',
  '(.{3,})(?:wn|At|An|yn|tn|km|hn|nA|yA|hA|tm|kn|ny|wA|mA|hm)',
  'w(w.{2,})',
)

// For words with six, five and four letters: `findRoot…` finds the root, which has three letters. If there is none,
// `shorten…` removes other letters.
const findRootOfSix = combineRules(
  '[Am]st(.)(.)(.)',
  '[tm](.)A(.)y(.)',
  'm(.)(.)A(.)p',
  'A(.)[tT](.)A(.)',
  'A(.)(.)w\\2(.)',
)
const shortenSix = combineRules(
  `(.*)${SUFFIX}`,
  '(..)A(..)',
  'A(...)A(.)',
  'mt(....)',
  `${PREFIX}(.*)`,
  '(..)A(.)y(.)',
)

const findRootOfFive = combineRules(
  'A(.)[AtT](.)(.)',
  'm(.)(.)[ywA](.)',
  '[Atm](.)(.)(.)p',
  '[ytm](.)[tT](.)(.)',
  '[tm](.)A(.)(.)',
  '(.)(.)[wA](.)p',
  '[mA]n(.)(.)(.)',
  'A(.)(.)A(.)',
  '(.)(.)(.)An',
  't(.)(.)y(.)',
  '(.)A(.)w(.)',
  '(.)wA(.)(.)',
  '(.)(.)AY(.)',
  '(.)A(.)(.)p',
  '(.)(.)A(.)y',
)
const shortenFive = combineRules('[Atm](.*)', `(.*)${SUFFIX}`, '(..)A(..)', '(...)A(.)', `${PREFIX}(.*)`)

const findRootOfFour = combineRules('m(.)(.)(.)', '(.)A(.)(.)', '(.)(.)[ywA](.)', '(.)(.)(.)p')
const shortenFour = combineRules(`(...)${SUFFIX}`, `${PREFIX_OF_FOUR}(...)`)

const stages: { length: number; findRoot: Rule; shorten: Rule }[] = [
  { length: 6, findRoot: findRootOfSix, shorten: shortenSix },
  { length: 5, findRoot: findRootOfFive, shorten: shortenFive },
  { length: 4, findRoot: findRootOfFour, shorten: shortenFour },
]

/**
 * Returns the root of a word. If no rule finds it, returns the word without its prefixes and suffixes. For example,
 * "AlmktbAt" ("the libraries") is first shortened to "mktb". In this, a rule finds the root "ktb" ("to write"), which
 * is returned.
 */
export function stemArabic(word: string): string {
  // If the rest begins with the letter alef and a mark, the second replacement removes that mark.
  const withoutAffixes = removeAffixes(word.replace(/\p{M}/gu, '')).replace(
    /^[\u0622\u0623\u0625](?=.{3})/,
    '\u0627',
  )
  return stages.reduce((stem, { length, findRoot, shorten }) => {
    if (stem.length !== length) return stem
    const root = findRoot(stem)
    return root.length === 3 ? root : shorten(root)
  }, withoutAffixes)
}
