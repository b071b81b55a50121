import type { ComponentInternalInstance, ComponentPublicInstance } from 'vue'

const toPascalCase = (name: string): string =>
  name.replace(/(?:^|[-_])(\w)/g, (_, letter: string) => letter.toUpperCase()).replace(/[-_]/g, '')

const getBaseName = (file = ''): string => (file.split(/[/\\]/).pop() ?? '').replace(/\.\w+$/, '')

function formatComponentName({ type, parent }: ComponentInternalInstance): string {
  if (!parent) return '<Root>'
  const name = type.name || type.__name || getBaseName(type.__file)
  return `${name ? `<${toPascalCase(name)}>` : '<Anonymous>'}${type.__file ? ` at ${type.__file}` : ''}`
}

interface Ancestor {
  instance: ComponentInternalInstance
  /** The number of components of the same type that directly contain this one. */
  repeats: number
}

/** Lists the component and its ancestors up to the root. Nested components of the same type are one entry. */
function listAncestors(start: ComponentInternalInstance): Ancestor[] {
  const ancestors: Ancestor[] = []
  for (let instance: ComponentInternalInstance | null = start; instance; instance = instance.parent) {
    const last = ancestors.at(-1)
    if (last?.instance.type === instance.type) last.repeats += 1
    else ancestors.push({ instance, repeats: 0 })
  }
  return ancestors
}

/** Describes for an error log where a component is on the page. Vue's error handlers pass null for an unknown one. */
export function generateComponentTrace(component: ComponentPublicInstance | null): string {
  if (!component) return ''
  if (!component.$.parent) return `\n\n(found in ${formatComponentName(component.$)})`
  const lines = listAncestors(component.$).map(({ instance, repeats }, index) => {
    const indent = index === 0 ? '---> ' : ' '.repeat(5 + 2 * index)
    return `${indent}${formatComponentName(instance)}${repeats ? `... (${repeats} recursive calls)` : ''}`
  })
  return `\n\nfound in\n\n${lines.join('\n')}`
}
