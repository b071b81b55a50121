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

type Bundle = Rolldown.OutputBundle

/** The chunks that pass, with all that they import at once. */
function collectChunks(
  bundle: Bundle,
  isWanted: (chunk: Rolldown.OutputChunk) => boolean,
): Set<Rolldown.OutputChunk> {
  const found = new Set<Rolldown.OutputChunk>()
  const add = (name: string): void => {
    const file = bundle[name]
    if (file?.type !== 'chunk' || found.has(file)) return
    found.add(file)
    file.imports.forEach(add)
  }
  for (const file of Object.values(bundle)) if (file.type === 'chunk' && isWanted(file)) add(file.fileName)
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
    generateBundle(_, bundle) {
      const first = collectChunks(bundle, ({ isEntry }) => isEntry)
      const ahead = collectChunks(bundle, ({ facadeModuleId }) => fetchedAhead.includes(facadeModuleId ?? ''))
      for (const chunk of ahead) if (!first.has(chunk)) chunk.code = HINT + chunk.code
    },
  }
}
