import { posix } from 'node:path'
import { visitImports } from './visitImports.js'

/**
 * Creates a rule that reports imports from a later layer. `layers` are folders of `src/` in their order. A file belongs
 * to the first one that its path starts with.
 */
export function noLaterLayer(layers) {
  const findLayerIndex = (path) => layers.findIndex((layer) => path.startsWith(`${layer}/`))
  return {
    meta: {
      messages: {
        laterLayer:
          '"{{layer}}" can\'t import from "{{later}}", which is a later layer. Use the store keys of that layer, or emit an event.',
        unknownLayer: 'This folder is not in the list of layers yet. Add it in eslint.config.js.',
      },
    },
    create(context) {
      const file = context.filename.replaceAll('\\', '/').split('/src/').at(-1)
      const ownIndex = findLayerIndex(file)
      if (ownIndex < 0) return { Program: (node) => context.report({ node, messageId: 'unknownLayer' }) }
      return visitImports(({ source }) => {
        const importPath = String(source?.value ?? '')
        const importedFile = importPath.startsWith('.')
          ? posix.join(file, '..', importPath)
          : importPath.replace(/^@\//, '')
        const importedIndex = findLayerIndex(importedFile)
        if (importedIndex <= ownIndex) return
        const data = { layer: layers[ownIndex], later: layers[importedIndex] }
        context.report({ node: source, messageId: 'laterLayer', data })
      })
    },
  }
}
