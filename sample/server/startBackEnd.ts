import { join } from 'node:path'
import { generateCatalogue } from '../library/generateCatalogue'
import { publishLibrary } from '../library/publishing/publishLibrary'
import { createBackEnd, type BackEnd, type BackEndOptions } from './createBackEnd'
import { addSampleAccounts, printSampleAccounts } from './users/addSampleAccounts'
import { recordDeletedAuthors } from './sharing/recordDeletedAuthors'
import { createTestBackEnds } from './testing/createTestBackEnds'

export interface StartOptions {
  folder: string
  pageFolders: string[]
  /** Nothing is kept, and tests can take hold of the server. */
  tests: boolean
}

const isInUse = (error: unknown): boolean => error instanceof Error && /lock/i.test(error.message)

/** With the first state that no other server on this machine uses. */
async function openBackEnd(folder: string, options: BackEndOptions, number = 1): Promise<BackEnd> {
  try {
    return await createBackEnd({ ...options, stateFolder: join(folder, String(number)) })
  } catch (error) {
    if (!isInUse(error)) throw error
    return openBackEnd(folder, options, number + 1)
  }
}

/**
 * Publishes the works whose sources have changed, then serves them.
 * `SAMPLE_CATALOGUE` is a number of generated records to list in their place.
 */
export async function startBackEnd({ folder, pageFolders, tests }: StartOptions): Promise<BackEnd> {
  const publicationsFolder = join(folder, 'publications')
  const written = await publishLibrary(publicationsFolder)
  console.log(`Works published again: ${written.length}`)
  if (tests) return createTestBackEnds({ publicationsFolder, pageFolders })
  const backEnd = await openBackEnd(join(folder, 'state'), { publicationsFolder, pageFolders })
  await addSampleAccounts(backEnd.services)
  await recordDeletedAuthors(backEnd.services)
  await printSampleAccounts(backEnd.services)
  const { SAMPLE_CATALOGUE } = process.env
  if (SAMPLE_CATALOGUE) {
    backEnd.services.publications.replaceCatalogue(generateCatalogue(Number(SAMPLE_CATALOGUE)).libraryView)
  }
  return backEnd
}
