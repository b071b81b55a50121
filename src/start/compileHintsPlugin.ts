import type { Plugin, Rolldown } from 'vite'
import { preloadedModuleIds } from './chunkGroups.ts'

/** Tells the browser to compile all functions of a file when it loads it. */
const HINT = '//# allFunctionsCalledOnLoad\n'

/** Returns the file names of the chunks and of everything that they import statically. */
function collectFileNames(chunks: Rolldown.OutputChunk[], bundle: Rolldown.OutputBundle): Set<string> {
  const names = new Set(chunks.map(({ fileName }) => fileName))
  for (const name of names) {
    const file = bundle[name]
    if (file?.type === 'chunk') for (const imported of file.imports) names.add(imported)
  }
  return names
}

/**
 * Vite plugin that makes browsers compile the reader's code when it is preloaded, on another thread. By default, they
 * compile a function when it is first called. That took a quarter of the time from the click on a cover to the first
 * text.
 */
export function compileHintsPlugin(): Plugin {
  return {
    name: 'compile-hints',
    apply: 'build',
    generateBundle: {
      // The hint must be the first line of the file, and Vite itself inserts lines at the beginning.
      order: 'post',
      handler(_, bundle) {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
        const isPreloaded = ({ moduleIds }: Rolldown.OutputChunk) =>
          moduleIds.some((id) => preloadedModuleIds.includes(id))
        const preloadedNames = collectFileNames(chunks.filter(isPreloaded), bundle)
        const initialNames = collectFileNames(
          chunks.filter(({ isEntry }) => isEntry),
          bundle,
        )
        for (const chunk of chunks) {
          const { fileName } = chunk
          if (preloadedNames.has(fileName) && !initialNames.has(fileName)) chunk.code = HINT + chunk.code
        }
      },
    },
  }
}
