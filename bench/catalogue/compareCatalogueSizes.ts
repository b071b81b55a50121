/*
 * Measures library operations on catalogues of 5,000 and 10,000 records, and counts what a
 * transformation of the loaded catalogue replaces. For the timings, the same set of named tasks is
 * built for both sizes, and tasks of the same name are then timed together. The count compares
 * objects by identity before and after the store action, so an equal copy is also counted as
 * replaced.
 */
import { generateCatalogue } from '../../sample/library/generateCatalogue'
import { getFastestTimes } from '../support/getFastestTime'
import { createBenchStore } from './createBenchStore'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { PublicationLibrary } from '@/library/catalogue/PublicationLibrary'
import { sortPublication, sortPublicationEnum } from '@/library/catalogue/sortPublication'

const CATALOGUE_SIZES = [5_000, 10_000]
const LOOK_UPS = 100_000

const termSearcher = new LibrarySearcher({
  state: 'library',
  lang: 'en',
  term: 'lamp',
  isCollectionIncluded: true,
})
const filterSearcher = new LibrarySearcher({
  ...termSearcher,
  categories: ['Children', 'Novels', 'Drama'],
  genres: ['Genre 1', 'Genre 2', 'Genre 3'],
  durations: [[0, 18_000_000]],
  difficultyRange: [2, 9],
  audio: true,
})

/** Returns the tasks to measure, by name, for a catalogue with this number of records. */
function createMeasuredTasks(count: number): Record<string, () => unknown> {
  const { libraryView } = generateCatalogue(count)
  const buildLibrary = () => new PublicationLibrary().addRecords(libraryView, 'Book', 'remote')
  const books = buildLibrary()
  const store = createBenchStore()
  store.commit('LibraryStore/setLibraryData', { storeKey: 'books', libraryView: books })

  // Keeps the order of the generated lists, and leaves out ids for which the library has no
  // record.
  const unsorted = Object.values(libraryView).flatMap((list) =>
    list.flatMap(({ id }) => books.getById(id) ?? []),
  )
  const ids = unsorted.map(({ id }) => id)
  const favorites = Object.fromEntries(ids.slice(0, 100).map((id, index) => [id, index]))
  const options = { ids, newBookIds: ids, favorites }
  const sortingTasks = Object.values(sortPublicationEnum).map((order) => [
    `sorting by "${order}"`,
    () => sortPublication([...unsorted], order, options),
  ])
  return {
    'building the library': buildLibrary,
    'a search with a term': () => books.search(termSearcher),
    'a search with all filters': () => books.search(filterSearcher),
    getFilterProps: () => store.getters['LibraryStore/getFilterProps'](filterSearcher),
    ...Object.fromEntries(sortingTasks),
    '100,000 look-ups': () => {
      // The number of look-ups does not depend on the catalogue, unlike the work of the other
      // tasks, so the time should stay nearly the same.
      for (let index = 0; index < LOOK_UPS; index += 1) {
        // Steps of 7 avoid reading neighbours in sequence, and the remainder wraps around: with
        // 5,000 ids, index 715 gives 5,005 and thus position 5.
        const id = ids[(index * 7) % ids.length] ?? ''
        books.getById(id)
        books.getBySlug(id)
      }
    },
  }
}

/** Returns the times of each task with 5,000 and with 10,000 records, in ms. */
export async function compareCatalogueSizes(): Promise<Record<string, number[]>> {
  const [small = {}, large = {}] = CATALOGUE_SIZES.map(createMeasuredTasks)
  const times: Record<string, number[]> = {}
  for (const [name, work] of Object.entries(small))
    times[name] = await getFastestTimes(work, large[name] ?? work)
  return times
}

/** Counts the records and lists that `transformToClientData` replaces in a loaded catalogue. */
export async function countTransformedRecords(): Promise<{ records: number; lists: number }> {
  const { libraryView } = generateCatalogue(CATALOGUE_SIZES[0] ?? 0)
  const books = new PublicationLibrary().addRecords(libraryView, 'Book', 'remote')
  const store = createBenchStore()
  store.commit('LibraryStore/setLibraryData', { storeKey: 'books', libraryView: books })
  // A shallow copy keeps the references to the old lists even if the action assigns new ones to
  // the same object. The array of records below serves the same purpose.
  const lists = { ...books.publicationsList }
  const records = [...books]
  await store.dispatch('LibraryStore/transformToClientData')
  const transformed = store.getters['LibraryStore/getLibraryState'].books
  // Records are compared by position, so a record that has moved counts as well as one that was
  // created again.
  return {
    records: [...transformed].filter((record, index) => record !== records[index]).length,
    lists: Object.entries(lists).filter(([name, list]) => transformed.publicationsList[name] !== list).length,
  }
}
