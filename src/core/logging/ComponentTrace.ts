import type { ComponentInternalInstance, ComponentPublicInstance } from 'vue'

const toPascalCase = (name: string): string =>
  name.replace(/(?:^|[-_])(\w)/g, (_, letter: string) => letter.toUpperCase()).replace(/[-_]/g, '')

const baseName = (file = ''): string => (file.split(/[/\\]/).pop() ?? '').replace(/\.\w+$/, '')

function nameOf({ type, parent }: ComponentInternalInstance): string {
  if (!parent) return '<Root>'
  const name = type.name || type.__name || baseName(type.__file)
  return `${name ? `<${toPascalCase(name)}>` : '<Anonymous>'}${type.__file ? ` at ${type.__file}` : ''}`
}

interface Ancestor {
  instance: ComponentInternalInstance
  repeats: number
}

/** From the component up to the root; a component inside others of its own kind counts once. */
function listAncestors(start: ComponentInternalInstance): Ancestor[] {
  const ancestors: Ancestor[] = []
  for (let instance: ComponentInternalInstance | null = start; instance; instance = instance.parent) {
    const last = ancestors.at(-1)
    if (last?.instance.type === instance.type) last.repeats += 1
    else ancestors.push({ instance, repeats: 0 })
  }
  return ancestors
}

/** Tells in an error log where on the page a component stands; takes what Vue's error hooks pass. */
export function generateComponentTrace(component: ComponentPublicInstance | null): string {
  if (!component) return ''
  if (!component.$.parent) return `\n\n(found in ${nameOf(component.$)})`
  const lines = listAncestors(component.$).map(({ instance, repeats }, index) => {
    const indent = index === 0 ? '---> ' : ' '.repeat(5 + 2 * index)
    return `${indent}${nameOf(instance)}${repeats ? `... (${repeats} recursive calls)` : ''}`
  })
  return `\n\nfound in\n\n${lines.join('\n')}`
}
