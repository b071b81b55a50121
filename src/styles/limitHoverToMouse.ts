import type { CSSOptions } from 'vite'

type PostcssOptions = Exclude<CSSOptions['postcss'], string | undefined>
type PostcssPlugin = Extract<NonNullable<PostcssOptions['plugins']>[number], { postcssPlugin: string }>

const HAS_MOUSE = '(hover: hover)'

/**
 * A PostCSS plugin that applies ":hover" rules only if the device has a mouse. On a touch screen, an element keeps its
 * hover style after a tap until the user taps something else, and could look disabled.
 */
export const limitHoverToMouse: PostcssPlugin = {
  postcssPlugin: 'limit-hover-to-mouse',
  Rule(rule, { AtRule }) {
    const { parent } = rule
    const hoverSelectors = rule.selectors.filter((selector) => selector.includes(':hover'))
    const isLimited = parent?.type === 'atrule' && 'params' in parent && parent.params === HAS_MOUSE
    if (!hoverSelectors.length || isLimited) return
    const media = new AtRule({ name: 'media', params: HAS_MOUSE })
    media.append(rule.clone({ selectors: hoverSelectors }))
    rule.after(media)
    // The rest of a selector such as ":is(:hover, :focus-visible)" must apply to all devices.
    const otherSelectors = rule.selectors
      .map((selector) => selector.replace(':hover, ', ''))
      .filter((selector) => !selector.includes(':hover'))
    if (otherSelectors.length) rule.selectors = otherSelectors
    else rule.remove()
  },
}
