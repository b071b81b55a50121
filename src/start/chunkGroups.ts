import { fileURLToPath } from 'node:url'
import type { Rolldown } from 'vite'

type NameChunk = Exclude<Rolldown.CodeSplittingGroup['name'], string>
type Context = Parameters<NameChunk>[1]

const toModuleIds = (paths: string[]): string[] =>
  paths.map((path) => fileURLToPath(new URL(path, import.meta.url)))

/** What is fetched while one still looks at the library. */
export const fetchedAhead = toModuleIds([
  '../assets/reading/LocalAssetReader.ts',
  '../reader/opening/loadReaderPage.ts',
  '../reader/view/page/SlugPage.vue',
  './readerParts.ts',
  './readerStores.ts',
])

/** By the name of their file, in the order in which a reader meets them. */
const steps: [string, string[]][] = [
  ['LibraryPage', toModuleIds(['../library/page/LibraryPage.vue'])],
  ['AboutPage', toModuleIds(['../landing/about/AboutPage.vue', '../landing/about/loadAboutPage.ts'])],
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
  ['SlugPage', fetchedAhead],
]

function withImports(ids: string[], context: Context): Set<string> {
  const found = new Set(ids)
  for (const id of found)
    context.getModuleInfo(id)?.importedIds.forEach((imported) => void found.add(imported))
  return found
}

function createStep([name, ids]: [string, string[]], index: number): Rolldown.CodeSplittingGroup {
  let modules: Set<string> | undefined
  return {
    debugName: name,
    name(id, context) {
      modules ??= withImports(ids, context)
      return modules.has(id) ? name : null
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
