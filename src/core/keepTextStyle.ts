/** How letters look and run. Everything else could place something elsewhere, or over the rest of the page. */
const textProperty =
  /^(color|background-color|direction|unicode-bidi|text-(align|decoration|transform)(-|$)|font-(family|size|style|weight|variant))/

/** Letters do not grow over their neighbours. */
const textSize =
  /^(\d{1,2}(\.\d+)?(px|pt)|[0-2]?(\.\d+)?r?em|[12]?\d{1,2}(\.\d+)?%|(xx?-)?(small|large)|medium|smaller)$/

const isKept = (name: string, value: string): boolean =>
  textProperty.test(name) && (name !== 'font-size' || textSize.test(value))

/** Of the text of a `style` attribute what concerns words; a text that holds nothing else stays letter by letter. */
export function keepTextStyle(text: string): string {
  const { style } = document.createElement('span')
  style.cssText = text
  const names = Array.from(style)
  const kept = names.filter((name) => isKept(name, style.getPropertyValue(name)))
  if (kept.length === names.length) return text
  return kept.map((name) => `${name}: ${style.getPropertyValue(name)};`).join(' ')
}
