import { expect, test } from 'vitest'
import { createApp, h, type Component, type ComponentPublicInstance } from 'vue'
import { generateComponentTrace } from '@/core/logging/ComponentTrace'

const pageTree: Component = {
  name: 'page-tree',
  inheritAttrs: false,
  setup:
    (_, { attrs }) =>
    () => {
      if (attrs.depth === 0) throw new Error('broken')
      return h(pageTree, { depth: Number(attrs.depth) - 1 })
    },
}

test('the trace lists the components from the failing one to the root, and a recursive one only once', () => {
  let failing: ComponentPublicInstance | null = null
  const app = createApp({ render: () => h(pageTree, { depth: 2 }) })
  app.config.warnHandler = () => undefined
  app.config.errorHandler = (_, component) => {
    failing = component
  }
  const root = app.mount(document.createElement('div'))
  expect(generateComponentTrace(failing)).toBe(
    '\n\nfound in\n\n---> <PageTree>... (2 recursive calls)\n       <Root>',
  )
  expect(generateComponentTrace(root)).toBe('\n\n(found in <Root>)')
})
