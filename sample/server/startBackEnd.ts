import { join } from 'node:path'
import { generateCatalogue } from '../library/generateCatalogue'
import { publishLibrary } from '../library/publishing/publishLibrary'
import { createBackEnd, type BackEnd, type BackEndOptions } from './createBackEnd'
import { listAllBooks } from './files/listAllBooks'
import { openPublications } from './files/Publications'
import { deleteExpiredAccounts } from './sessions/deleteAccount'
import { finishOldAccountDeletions } from './sharing/finishOldAccountDeletions'
import { createTestBackEnds } from './testing/createTestBackEnds'
import { addSampleAccounts, resetSamplePasswords } from './users/addSampleAccounts'

export interface StartOptions {
  /** The folder for the published books and everything that the server stores. */
  folder: string
  pageFolders: string[]
  /** Whether tests use the server. It then stores everything in memory, and tests can control it. */
  tests: boolean
}

/** LevelDB reports this error if another server is using the same state folder. */
const isLockError = (error: unknown): boolean => error instanceof Error && /lock/i.test(error.message)

/** Creates the back end with the first free state folder: "1", or "2" if another server is using "1", and so on. */
async function createBackEndInFreeFolder(
  folder: string,
  options: BackEndOptions,
  number = 1,
): Promise<BackEnd> {
  try {
    return await createBackEnd({ ...options, stateFolder: join(folder, String(number)) })
  } catch (error) {
    if (!isLockError(error)) throw error
    return createBackEndInFreeFolder(folder, options, number + 1)
  }
}

/** Builds the books whose source files have changed, and prints how many there were. */
async function publishBooks(publicationsFolder: string): Promise<void> {
  const writtenIds = await publishLibrary(publicationsFolder)
  // Collections and the dictionary do not count.
  const books = listAllBooks(openPublications(publicationsFolder).getCatalogue())
  const bookCount = books.filter(({ id }) => writtenIds.includes(id)).length
  if (bookCount > 0) console.log(`Sample books built: ${bookCount}`)
}

/**
 * Starts the sample server with its books and accounts. If the environment variable `SAMPLE_CATALOGUE` contains a
 * number, the catalogue lists that many generated books instead.
 */
export async function startBackEnd({ folder, pageFolders, tests }: StartOptions): Promise<BackEnd> {
  const publicationsFolder = join(folder, 'publications')
  await publishBooks(publicationsFolder)
  if (tests) return createTestBackEnds({ publicationsFolder, pageFolders })
  const backEnd = await createBackEndInFreeFolder(join(folder, 'state'), { publicationsFolder, pageFolders })
  await deleteExpiredAccounts(backEnd.services)
  await addSampleAccounts(backEnd.services)
  // Runs after `addSampleAccounts`, because it treats authors of shared compilations who have no account as deleted.
  await finishOldAccountDeletions(backEnd.services)
  await resetSamplePasswords(backEnd.services)
  const { SAMPLE_CATALOGUE } = process.env
  if (SAMPLE_CATALOGUE) {
    backEnd.services.publications.replaceCatalogue(generateCatalogue(Number(SAMPLE_CATALOGUE)).libraryView)
  }
  return backEnd
}
