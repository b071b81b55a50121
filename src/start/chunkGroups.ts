import { fileURLToPath } from 'node:url'
import type { Rolldown } from 'vite'

type GetChunkName = Exclude<Rolldown.CodeSplittingGroup['name'], string>
type BuildContext = Parameters<GetChunkName>[1]

/** A file of the build, which contains modules that are needed together. */
interface Chunk {
  /** The beginning of the file name in the build. */
  name: string
  /** Lists of module ids. The chunk gets the modules that every list contains or imports. */
  entries: string[][]
}

const toModuleIds = (paths: string[]): string[] =>
  paths.map((path) => fileURLToPath(new URL(path, import.meta.url)))

/**
 * This module requests the first files of a book while the rest of the reader is still loading. So it must be in an
 * earlier chunk than "SlugPage".
 */
const assetReader = '../assets/reading/LocalAssetReader.ts'

/** The modules of the reader that are loaded while the user still looks at another page. */
export const preloadedModuleIds = toModuleIds([
  assetReader,
  '../progress/record/recordTools.ts',
  '../reader/opening/loadReaderPage.ts',
  '../reader/view/page/SlugPage.vue',
  './readerParts.ts',
  './readerStores.ts',
])

const aboutPageIds = toModuleIds(['../landing/about/AboutPage.vue', '../landing/about/loadAboutPage.ts'])

/** Other parts of the application that can load before the reader. */
const otherParts: Chunk[] = [
  { name: 'FAQPage', entries: [toModuleIds(['../landing/faq/FAQPage.vue'])] },
  { name: 'LibraryFilter', entries: [toModuleIds(['../library/filter/LibraryFilter.vue'])] },
  { name: 'Connect', entries: [toModuleIds(['../session/signIn/Connect.vue'])] },
  {
    name: 'CategoryPage',
    entries: [
      toModuleIds([
        '../library/listings/FavoritesPage.vue',
        '../library/categoryPage/CategoryPage.vue',
        '../library/listings/CollectionPage.vue',
        '../library/listings/GenrePage.vue',
        '../library/listings/AuthorPage.vue',
        '../library/offline/SavedForOfflinePage.vue',
      ]),
    ],
  },
  { name: 'localAgent', entries: [toModuleIds(['../data/agent/localAgent.ts'])] },
]

/**
 * The chunks, in the order in which a user usually needs them. A module becomes part of the first chunk that matches.
 * What the reader has in common with other pages is in "sharedWithAbout" and "shared", so that a user who starts with
 * a book loads nothing else of these pages.
 */
const chunks: Chunk[] = [
  { name: 'LibraryPage', entries: [toModuleIds(['../library/page/LibraryPage.vue'])] },
  // What both the reader and the About page need.
  { name: 'sharedWithAbout', entries: [preloadedModuleIds, aboutPageIds] },
  { name: 'AboutPage', entries: [aboutPageIds] },
  // What both the reader and any of the other parts need.
  {
    name: 'shared',
    entries: [
      preloadedModuleIds,
      [...toModuleIds([assetReader]), ...otherParts.flatMap(({ entries }) => entries.flat())],
    ],
  },
  ...otherParts,
  // The rest of the reader.
  { name: 'SlugPage', entries: [preloadedModuleIds] },
]

/**
 * `cloneDeep` of es-toolkit. Only the editor uses it, but every module that imports es-toolkit seems to import it, too.
 * Therefore `collectModuleIds` leaves it out.
 */
const editorModule = /\/es-toolkit\/dist\/object\/cloneDeep/

/** Returns the modules and everything that they import, also indirectly. */
function collectModuleIds(ids: string[], context: BuildContext): Set<string> {
  const allIds = new Set(ids)
  for (const id of allIds)
    context.getModuleInfo(id)?.importedIds.forEach((importedId) => {
      if (!editorModule.test(importedId)) allIds.add(importedId)
    })
  return allIds
}

function toChunkGroup({ name, entries }: Chunk, index: number): Rolldown.CodeSplittingGroup {
  let moduleSets: Set<string>[] | undefined
  return {
    debugName: name,
    name(id, context) {
      moduleSets ??= entries.map((ids) => collectModuleIds(ids, context))
      return moduleSets.every((ids) => ids.has(id)) ? name : null
    },
    // The bundler tries the groups with the highest priority first.
    priority: chunks.length - index,
  }
}

/**
 * The rules by which Vite puts modules into files. Modules that are needed together are in one file, because each
 * further file costs a round trip on a slow connection. A chunk imports only earlier chunks, so it never waits for a
 * later one. "libraries" and "index" contain everything that `main.ts` imports. "index" gets a new name in every
 * release, and with it all chunks that import it. "libraries" keeps its name until a package changes, so returning
 * users need not load it again. es-toolkit is part of "index", because the application often uses another of its
 * functions.
 */
export const chunkGroups: Rolldown.CodeSplittingGroup[] = [
  {
    name: 'libraries',
    tags: ['$initial'],
    test: /node_modules\/(?!es-toolkit\/)/,
    priority: chunks.length + 2,
  },
  { name: 'index', tags: ['$initial'], priority: chunks.length + 1 },
  ...chunks.map(toChunkGroup),
]
