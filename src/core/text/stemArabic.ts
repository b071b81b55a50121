// The rules are written in Latin stand-ins, since lines that mix both directions cannot be read.
const letters: Record<string, string> = {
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

/** Takes a word of exactly this form and keeps its groups; any other word stays as it is. */
type Rule = (word: string) => string

function rule(form: string): Rule {
  const pattern = new RegExp(`^${form.replace(/[a-z]/gi, (letter) => letters[letter] ?? letter)}$`)
  return (word) => pattern.exec(word)?.slice(1).join('') ?? word
}

const rules = (...forms: string[]): Rule => {
  const steps = forms.map(rule)
  return (word) => steps.reduce((stem, step) => step(stem), word)
}

const PREFIX = '[lbfswytnAmk]'
const PREFIX_OF_FOUR = '[lbfswytnAk]'
const SUFFIX = '[phyktAn]'

const withoutAffixes = rules(
  '(?:kAl|bAl|wll|wAl)(.{3,})',
  '(?:Al|ll)(.{3,})',
  '(.{3,})(?:tmA|hmA|tAn|tyn|kmA)',
  '(.{3,})(?:wn|At|An|yn|tn|km|hn|nA|yA|hA|tm|kn|ny|wA|mA|hm)',
  'w(w.{2,})',
)

const rootOfSix = rules(
  '[Am]st(.)(.)(.)',
  '[tm](.)A(.)y(.)',
  'm(.)(.)A(.)p',
  'A(.)[tT](.)A(.)',
  'A(.)(.)w\\2(.)',
)
const shortenSix = rules(
  `(.*)${SUFFIX}`,
  '(..)A(..)',
  'A(...)A(.)',
  'mt(....)',
  `${PREFIX}(.*)`,
  '(..)A(.)y(.)',
)

const rootOfFive = rules(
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
const shortenFive = rules('[Atm](.*)', `(.*)${SUFFIX}`, '(..)A(..)', '(...)A(.)', `${PREFIX}(.*)`)

const rootOfFour = rules('m(.)(.)(.)', '(.)A(.)(.)', '(.)(.)[ywA](.)', '(.)(.)(.)p')
const shortenFour = rules(`(...)${SUFFIX}`, `${PREFIX_OF_FOUR}(...)`)

const stages: [length: number, root: Rule, shorten: Rule][] = [
  [6, rootOfSix, shortenSix],
  [5, rootOfFive, shortenFive],
  [4, rootOfFour, shortenFour],
]

export function stemArabic(word: string): string {
  const plain = withoutAffixes(word.replace(/\p{M}/gu, '')).replace(/^[\u0622\u0623\u0625](?=.{3})/, '\u0627')
  return stages.reduce((stem, [length, root, shorten]) => {
    if (stem.length !== length) return stem
    const found = root(stem)
    return found.length === 3 ? found : shorten(found)
  }, plain)
}
