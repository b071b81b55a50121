import type { Plugin, Rolldown } from 'vite'
import { preloadedModuleIds } from './chunkGroups.ts'

const HINT = '//# allFunctionsCalledOnLoad\n'

/** The names of the chunks, with all that they import at once. */
function withImports(chunks: Rolldown.OutputChunk[], bundle: Rolldown.OutputBundle): Set<string> {
  const names = new Set(chunks.map(({ fileName }) => fileName))
  for (const name of names) {
    const file = bundle[name]
    if (file?.type === 'chunk') for (const imported of file.imports) names.add(imported)
  }
  return names
}

/**
 * Browsers compile a function when it is first called, which took a quarter of the time from a press on a cover to the
 * first text. What is fetched ahead is compiled ahead, beside the page's own thread.
 */
export function compileHintsPlugin(): Plugin {
  return {
    name: 'compile-ahead',
    apply: 'build',
    generateBundle: {
      // The hint counts only in the first line, where the build puts lines of its own before.
      order: 'post',
      handler(_, bundle) {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
        const isAhead = ({ moduleIds }: Rolldown.OutputChunk) =>
          moduleIds.some((id) => preloadedModuleIds.includes(id))
        const ahead = withImports(chunks.filter(isAhead), bundle)
        const first = withImports(
          chunks.filter(({ isEntry }) => isEntry),
          bundle,
        )
        for (const chunk of chunks) {
          if (ahead.has(chunk.fileName) && !first.has(chunk.fileName)) chunk.code = HINT + chunk.code
        }
      },
    },
  }
}
