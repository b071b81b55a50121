import type { CSSOptions } from 'vite'

type PostcssOptions = Exclude<CSSOptions['postcss'], string | undefined>
type PostcssPlugin = Extract<NonNullable<PostcssOptions['plugins']>[number], { postcssPlugin: string }>

const MOUSE = '(hover: hover)'

/** What a finger has pressed stays hovered until it presses something else, and would look pale or disabled. */
export const limitHoverToMouse: PostcssPlugin = {
  postcssPlugin: 'hover-by-mouse',
  Rule(rule, { AtRule }) {
    const { parent } = rule
    const hovered = rule.selectors.filter((selector) => selector.includes(':hover'))
    if (!hovered.length || (parent?.type === 'atrule' && 'params' in parent && parent.params === MOUSE))
      return
    const media = new AtRule({ name: 'media', params: MOUSE })
    media.append(rule.clone({ selectors: hovered }))
    rule.after(media)
    // Of ":is(:hover, :focus-visible)" the focus stays for everybody.
    const others = rule.selectors
      .map((selector) => selector.replace(':hover, ', ''))
      .filter((selector) => !selector.includes(':hover'))
    if (others.length) rule.selectors = others
    else rule.remove()
  },
}
