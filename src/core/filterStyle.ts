/** The properties that only change how text looks. Others could move an element over the rest of the page. */
const textProperties =
  /^(color|background-color|direction|unicode-bidi|text-(align|decoration|transform)(-|$)|font-(family|size|style|weight|variant))/

/** Sizes that are small enough not to cover other parts of the page. */
const allowedFontSize =
  /^(\d{1,2}(\.\d+)?(px|pt)|[0-2]?(\.\d+)?r?em|[12]?\d{1,2}(\.\d+)?%|(xx?-)?(small|large)|medium|smaller)$/

const isPropertyAllowedInText = (name: string, value: string): boolean =>
  textProperties.test(name) && (name !== 'font-size' || allowedFontSize.test(value))

/** The allowed values of properties that could otherwise put an element over the controls of the application. */
const allowedPositions: Record<string, RegExp> = {
  position: /^(static|relative|absolute)$/,
  'z-index': /^(auto|0|-\d+)$/,
}

/**
 * Matches values that can load a file. If a value contains a CSS variable, the browser has not parsed it yet: the value
 * is then empty, or can hide a URL behind a backslash.
 */
const canLoadFile = /^$|\\|(url|src|image|image-set)\(/i

const isPropertyAllowedInBook = (name: string, value: string): boolean =>
  !canLoadFile.test(value) && (allowedPositions[name]?.test(value) ?? true)

/** Removes the properties that `isAllowed` rejects. If it rejects none, the text stays exactly as it is. */
function removeForbiddenProperties(
  text: string,
  isAllowed: (name: string, value: string) => boolean,
): string {
  const { style } = document.createElement('span')
  style.cssText = text
  const forbidden = Array.from(style).filter((name) => !isAllowed(name, style.getPropertyValue(name)))
  if (forbidden.length === 0) return text
  for (const name of forbidden) style.removeProperty(name)
  return style.cssText
}

/** Removes from a `style` attribute everything that does more than change the look of text. */
export const filterTextStyle = (text: string): string =>
  removeForbiddenProperties(text, isPropertyAllowedInText)

/** Removes from a `style` attribute what loads files or could cover the page. */
export const filterBookStyle = (text: string): string =>
  removeForbiddenProperties(text, isPropertyAllowedInBook)
