import { kebabCase } from 'es-toolkit'
import type { StyleRules } from '@/materials/marks/categoryStyles'

export const StyleNamespaces = { ANNOTATIONS: 'nota', BOOKMARKS: 'bookmark' } as const
export type StyleNamespace = (typeof StyleNamespaces)[keyof typeof StyleNamespaces]

/** Identifies the `<style>` element of a namespace. */
interface StyleTarget {
  styleContainer: Element
  NS: StyleNamespace
}

const findStyleElement = ({ styleContainer, NS }: StyleTarget): HTMLStyleElement | null =>
  styleContainer.querySelector<HTMLStyleElement>(`style[data-id="${NS}"]`)

function createStyleElement({ styleContainer, NS }: StyleTarget): HTMLStyleElement {
  const element = document.createElement('style')
  element.type = 'text/css'
  element.dataset.id = NS
  styleContainer.append(element)
  return element
}

const formatDeclarations = (declarations: string | Record<string, string>): string =>
  typeof declarations === 'string'
    ? declarations
    : Object.entries(declarations)
        .map(([name, value]) => `${kebabCase(name)}: ${value};`)
        .join('')

/** Removes all rules of a namespace. */
export function clearCategoryStyles(target: StyleTarget): void {
  findStyleElement(target)?.replaceChildren()
}

/** Adds rules to those that the namespace already has. */
export function injectCategoryStyles({
  styles,
  ...target
}: StyleTarget & { styles: StyleRules | Record<string, string> }): void {
  const element = findStyleElement(target) ?? createStyleElement(target)
  const rules = Object.entries(styles).map(
    ([selector, declarations]) => `${selector} {${formatDeclarations(declarations)}}`,
  )
  element.append(` ${rules.join('\n')}`)
}
