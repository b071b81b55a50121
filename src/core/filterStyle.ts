/** How letters look and run. Everything else could place something elsewhere, or over the rest of the page. */
const textProperty =
  /^(color|background-color|direction|unicode-bidi|text-(align|decoration|transform)(-|$)|font-(family|size|style|weight|variant))/

/** Letters do not grow over their neighbours. */
const textSize =
  /^(\d{1,2}(\.\d+)?(px|pt)|[0-2]?(\.\d+)?r?em|[12]?\d{1,2}(\.\d+)?%|(xx?-)?(small|large)|medium|smaller)$/

const isOfWords = (name: string, value: string): boolean =>
  textProperty.test(name) && (name !== 'font-size' || textSize.test(value))

/** What could lie over the page's own controls when it has another value. */
const placesInBooks: Record<string, RegExp> = {
  position: /^(static|relative|absolute)$/,
  'z-index': /^(auto|0|-\d+)$/,
}

/** A value with a variable is not read yet: it may be empty here, or write an address with a backslash. */
const asksForFile = /^$|\\|(url|src|image|image-set)\(/i

const isOfBook = (name: string, value: string): boolean =>
  !asksForFile.test(value) && (placesInBooks[name]?.test(value) ?? true)

/** A `style` attribute of which nothing has to go stays letter by letter. */
function keep(text: string, isKept: (name: string, value: string) => boolean): string {
  const { style } = document.createElement('span')
  style.cssText = text
  const dropped = Array.from(style).filter((name) => !isKept(name, style.getPropertyValue(name)))
  if (dropped.length === 0) return text
  for (const name of dropped) style.removeProperty(name)
  return style.cssText
}

/** Of the text of a `style` attribute what concerns words. */
export const filterTextStyle = (text: string): string => keep(text, isOfWords)

/** Of the text of a `style` attribute all but what asks for files or lies over the page. */
export const filterBookStyle = (text: string): string => keep(text, isOfBook)
