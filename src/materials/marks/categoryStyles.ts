import type { AnnotationCategory } from '@/materials/records/AnnotationCategory'
import { getDefaultCategories } from '@/materials/records/PresetCategories'

export type StyleRules = Record<string, Record<string, string>>

const NIGHT = '.night-theme-template'
const READER = '.nota-annotation-reader'

const underlines: Record<string, string | undefined> = {
  penUnderline: 'inset 0 -1px 0 ',
  pencilUnderline: 'inset 0 -2px 0 ',
  markerlUnderline: 'inset 0 -3px 0 ',
}

const evenStops = [0, 25, 45, 60, 85, 100]
const dropCapitalStops = [0, 15, 35, 80, 95, 100]

function createGradient(color: string, stops: number[]): string {
  const components = [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16)).join()
  return `linear-gradient(to bottom,${stops.map((stop) => `rgba(${components},1) ${stop}%`).join()})`
}

/** Colours come from documents that others may have written; what is none must not reach a style sheet. */
function readColors({ color, nightColor }: Pick<AnnotationCategory, 'color' | 'nightColor'>) {
  const isColor = (text: unknown): text is string => typeof text === 'string' && /^#[\da-f]{6}$/i.test(text)
  const [fallback] = getDefaultCategories()
  return {
    day: isColor(color) ? color : (fallback?.color ?? ''),
    night: isColor(nightColor) ? nightColor : (fallback?.nightColor ?? ''),
  }
}

function getUnderlineRules(selector: string, shadow: string, day: string, night: string): StyleRules {
  const dot = `${selector}:is(.circle-icon, .marker)`
  return {
    [selector]: { boxShadow: shadow + day },
    [`${NIGHT} ${selector}`]: { background: night, boxShadow: shadow + night },
    [`${selector}${READER}:not(li)`]: { background: 'transparent' },
    [`${NIGHT} .present-publication ${selector}`]: { boxShadow: shadow + night },
    [`${selector}.icon`]: { background: day },
    [`${NIGHT} ${selector}.icon`]: { background: night },
    [dot]: { background: day },
    [`${NIGHT} ${dot}`]: { background: night },
  }
}

function getFillRules(selector: string, day: string, night: string): StyleRules {
  return {
    [selector]: { boxShadow: 'none', color: 'black', backgroundColor: day },
    [`${NIGHT} ${selector}`]: { background: night },
    [`${NIGHT} .present-publication ${selector}`]: { color: '#bfbfbf' },
    [`${selector}${READER}:not(li)`]: { background: createGradient(day, evenStops) },
    [`.zv-first-letter ${selector}${READER}`]: { background: createGradient(day, dropCapitalStops) },
    [`${NIGHT} ${selector}${READER}:not(li)`]: { background: createGradient(night, evenStops) },
    [`${NIGHT} .zv-first-letter ${selector}${READER}`]: {
      background: createGradient(night, dropCapitalStops),
    },
  }
}

/** How the annotations of a category look, in the text and beside it. */
export function getCategoryStyle(
  category: Pick<AnnotationCategory, 'color' | 'nightColor' | 'underline'>,
  selector: string,
): StyleRules {
  const { day, night } = readColors(category)
  const shadow = underlines[String(category.underline)]
  return {
    ...(shadow ? getUnderlineRules(selector, shadow, day, night) : getFillRules(selector, day, night)),
    [`.annotation-icon ${selector}`]: { color: day, boxShadow: 'none', background: 'none' },
    [`${NIGHT} .annotation-icon ${selector}`]: { color: night },
    [`${selector} .icon`]: { color: 'none', boxShadow: 'none', background: day },
    [`${NIGHT} ${selector} .icon`]: { background: night },
  }
}

/** Of rules with one selector that of the earlier category holds. */
export const getCategoryStyles = (
  categories: AnnotationCategory[],
  getClassName: (categoryId: number) => string,
): StyleRules =>
  categories
    .map((category) => getCategoryStyle(category, `.${getClassName(category.id)}`))
    .reduceRight<StyleRules>((rules, earlier) => ({ ...rules, ...earlier }), {})
