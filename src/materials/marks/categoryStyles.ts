import type { AnnotationCategory } from '@/materials/records/AnnotationCategory'
import { getDefaultCategories } from '@/materials/records/PresetCategories'

/** CSS rules: the declarations by selector. */
export type StyleRules = Record<string, Record<string, string>>

const NIGHT_THEME = '.night-theme-template'
/**
 * Matches only the marks in the text. They are `<span>` elements, so `:not(li)` does not exclude any of them. It only
 * gives a rule more weight than the general rule for the night theme.
 */
const TEXT_MARK = '.nota-annotation-reader'

/**
 * The `box-shadow` values that look like an underline. The colour is added at the end. `AnnotationCategory` only uses
 * `pencilUnderline` at present.
 */
const underlineShadows: Record<string, string | undefined> = {
  penUnderline: 'inset 0 -1px 0 ',
  pencilUnderline: 'inset 0 -2px 0 ',
  markerlUnderline: 'inset 0 -3px 0 ',
}

// The colour stops of the gradients, in percent of the height. At present, their positions make no visible difference,
// because `createGradient` gives all stops the same colour.
const textStops = [0, 25, 45, 60, 85, 100]
/** For the large initial of a chapter. */
const initialStops = [0, 15, 35, 80, 95, 100]

/** Returns a gradient that looks like a plain fill. */
function createGradient(color: string, stops: number[]): string {
  const components = [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16)).join()
  return `linear-gradient(to bottom,${stops.map((stop) => `rgba(${components},1) ${stop}%`).join()})`
}

/**
 * Returns the colours of a category. Stored documents can contain any text instead of a colour. Such a text must not
 * get into the stylesheet, so the colour of the first preset is used.
 */
function getSafeColors({ color, nightColor }: Pick<AnnotationCategory, 'color' | 'nightColor'>) {
  const isColor = (text: unknown): text is string => typeof text === 'string' && /^#[\da-f]{6}$/i.test(text)
  const [fallback] = getDefaultCategories()
  return {
    day: isColor(color) ? color : (fallback?.color ?? ''),
    night: isColor(nightColor) ? nightColor : (fallback?.nightColor ?? ''),
  }
}

/*
 * Marks in the text, markers in the margin, and dots next to the name of a category have the class of the category. The
 * first rule applies to all of them. The rules with longer selectors override it for some of them.
 */

/**
 * Returns the rules for a category with an underline. In the text, only the line is coloured. Markers and dots are
 * filled.
 * @param shadow The `box-shadow` without its colour.
 */
function getUnderlineRules(selector: string, shadow: string, day: string, night: string): StyleRules {
  const textMark = `${selector}${TEXT_MARK}:not(li)`
  const marginMarker = `${selector}.icon`
  const dot = `${selector}:is(.circle-icon, .marker)`
  return {
    [selector]: { boxShadow: shadow + day },
    [`${NIGHT_THEME} ${selector}`]: { background: night, boxShadow: shadow + night },
    [textMark]: { background: 'transparent' },
    [`${NIGHT_THEME} .present-publication ${selector}`]: { boxShadow: shadow + night },
    [marginMarker]: { background: day },
    [`${NIGHT_THEME} ${marginMarker}`]: { background: night },
    [dot]: { background: day },
    [`${NIGHT_THEME} ${dot}`]: { background: night },
  }
}

/** Returns the rules for a category that colours the background of the text. */
function getFillRules(selector: string, day: string, night: string): StyleRules {
  const textMark = `${selector}${TEXT_MARK}:not(li)`
  const initialMark = `.zv-first-letter ${selector}${TEXT_MARK}`
  return {
    [selector]: { boxShadow: 'none', color: 'black', backgroundColor: day },
    [`${NIGHT_THEME} ${selector}`]: { background: night },
    [`${NIGHT_THEME} .present-publication ${selector}`]: { color: '#bfbfbf' },
    [textMark]: { background: createGradient(day, textStops) },
    [initialMark]: { background: createGradient(day, initialStops) },
    [`${NIGHT_THEME} ${textMark}`]: { background: createGradient(night, textStops) },
    [`${NIGHT_THEME} ${initialMark}`]: { background: createGradient(night, initialStops) },
  }
}

/** Returns the CSS rules for a category. The selector matches all elements with the class of the category. */
export function getCategoryStyle(
  category: Pick<AnnotationCategory, 'color' | 'nightColor' | 'underline'>,
  selector: string,
): StyleRules {
  const { day, night } = getSafeColors(category)
  const shadow = underlineShadows[String(category.underline)]
  return {
    ...(shadow ? getUnderlineRules(selector, shadow, day, night) : getFillRules(selector, day, night)),
    // The application has no elements for these rules at present. Browsers ignore `color: none`, which is not valid.
    [`.annotation-icon ${selector}`]: { color: day, boxShadow: 'none', background: 'none' },
    [`${NIGHT_THEME} .annotation-icon ${selector}`]: { color: night },
    [`${selector} .icon`]: { color: 'none', boxShadow: 'none', background: day },
    [`${NIGHT_THEME} ${selector} .icon`]: { background: night },
  }
}

/** Returns the CSS rules of all categories. If two have the same selector, the first category's rule is used. */
export const getCategoryStyles = (
  categories: AnnotationCategory[],
  getClassName: (categoryId: number) => string,
): StyleRules =>
  categories
    .map((category) => getCategoryStyle(category, `.${getClassName(category.id)}`))
    .reduceRight<StyleRules>((rules, earlier) => ({ ...rules, ...earlier }), {})
