import { fileURLToPath } from 'node:url'
import type { Plugin, Rolldown } from 'vite'

/** What is fetched while one still looks at the library. */
const fetchedAhead = [
  '../assets/reading/LocalAssetReader.ts',
  '../reader/opening/loadReaderPage.ts',
  '../reader/view/page/SlugPage.vue',
  './readerParts.ts',
  './readerStores.ts',
].map((path) => fileURLToPath(new URL(path, import.meta.url)))

const HINT = '//# allFunctionsCalledOnLoad\n'

/** The chunks with all that they import at once. */
function withImports(bundle: Rolldown.OutputBundle, names: string[]): Set<string> {
  const found = new Set(names)
  for (const name of found) {
    const file = bundle[name]
    if (file?.type === 'chunk') for (const imported of file.imports) found.add(imported)
  }
  return found
}

/**
 * Browsers compile a function when it is first called, which took a quarter of the time from a press on a cover to the
 * first text. What is fetched ahead is compiled ahead, beside the page's own thread.
 */
export function compileAhead(): Plugin {
  return {
    name: 'compile-ahead',
    apply: 'build',
    generateBundle: {
      // The hint counts only in the first line, where the build puts lines of its own before.
      order: 'post',
      handler(_, bundle) {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
        const entries = chunks.filter(({ isEntry }) => isEntry).map(({ fileName }) => fileName)
        const ahead = fetchedAhead.map((path) => {
          const chunk = chunks.find(({ facadeModuleId }) => facadeModuleId === path)
          return chunk?.fileName ?? this.error(`Nothing is fetched ahead from ${path}`)
        })
        const first = withImports(bundle, entries)
        for (const name of withImports(bundle, ahead)) {
          const file = bundle[name]
          if (file?.type === 'chunk' && !first.has(name)) file.code = HINT + file.code
        }
      },
    },
  }
}
