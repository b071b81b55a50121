import { fileURLToPath } from 'node:url'
import type { Rolldown } from 'vite'

type NameChunk = Exclude<Rolldown.CodeSplittingGroup['name'], string>
type Context = Parameters<NameChunk>[1]

const toModuleIds = (paths: string[]): string[] =>
  paths.map((path) => fileURLToPath(new URL(path, import.meta.url)))

/** It asks for a book's first files while the rest of the reader is still on its way. */
const fileReader = '../assets/reading/LocalAssetReader.ts'

/** What is fetched while one still looks at the library. */
export const preloadedModuleIds = toModuleIds([
  fileReader,
  '../progress/record/recordTools.ts',
  '../reader/opening/loadReaderPage.ts',
  '../reader/view/page/SlugPage.vue',
  './readerParts.ts',
  './readerStores.ts',
])

const aboutPage = toModuleIds(['../landing/about/AboutPage.vue', '../landing/about/loadAboutPage.ts'])

/** What comes between the About page and the reader. */
const furtherSteps: [string, string[]][] = [
  ['FAQPage', toModuleIds(['../landing/faq/FAQPage.vue'])],
  ['LibraryFilter', toModuleIds(['../library/filter/LibraryFilter.vue'])],
  ['Connect', toModuleIds(['../session/signIn/Connect.vue'])],
  [
    'CategoryPage',
    toModuleIds([
      '../library/listings/FavoritesPage.vue',
      '../library/categoryPage/CategoryPage.vue',
      '../library/listings/CollectionPage.vue',
      '../library/listings/GenrePage.vue',
      '../library/listings/AuthorPage.vue',
      '../library/offline/SavedForOfflinePage.vue',
    ]),
  ],
  ['localAgent', toModuleIds(['../data/agent/localAgent.ts'])],
]

/**
 * By the name of their file, in the order in which a reader meets them. What two lists import is shared by both: whoever
 * begins with a book fetches nothing else of the pages before it.
 */
const steps: [string, ...string[][]][] = [
  ['LibraryPage', toModuleIds(['../library/page/LibraryPage.vue'])],
  ['sharedWithAbout', preloadedModuleIds, aboutPage],
  ['AboutPage', aboutPage],
  ['shared', preloadedModuleIds, [...toModuleIds([fileReader]), ...furtherSteps.flatMap(([, ids]) => ids)]],
  ...furtherSteps,
  ['SlugPage', preloadedModuleIds],
]

/** The index file of es-toolkit names it to everybody. */
const isForEditor = /\/es-toolkit\/dist\/object\/cloneDeep/

function withImports(ids: string[], context: Context): Set<string> {
  const found = new Set(ids)
  for (const id of found)
    context.getModuleInfo(id)?.importedIds.forEach((imported) => {
      if (!isForEditor.test(imported)) found.add(imported)
    })
  return found
}

function createStep([name, ...lists]: (typeof steps)[number], index: number): Rolldown.CodeSplittingGroup {
  let modules: Set<string>[] | undefined
  return {
    debugName: name,
    name(id, context) {
      modules ??= lists.map((ids) => withImports(ids, context))
      return modules.every((found) => found.has(id)) ? name : null
    },
    priority: steps.length - index,
  }
}

/**
 * What is needed together comes in one file: on a slow line each further one costs a way there and back. A step holds
 * all that it imports and no earlier one has, so none can wait for a later one.
 */
export const chunkGroups: Rolldown.CodeSplittingGroup[] = [
  { name: 'index', tags: ['$initial'], priority: steps.length + 1 },
  ...steps.map(createStep),
]
