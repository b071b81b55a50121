import { MaterialPositions } from '@/core/constants/materials/MaterialPositions'
import { generateBook, type GeneratedBook } from '../../library/generateBook'
import { generateCatalogue } from '../../library/generateCatalogue'
import { buildSpecimen } from '../../library/specimen/buildSpecimen'
import { addSampleReaders, experiencedReader, writeDocuments } from '../readers/addSampleReaders'
import { longCompilation } from '../readers/compilationDocuments'
import { createBookProgress } from '../readers/progressDocuments'
import type { Mail, Services } from '../Services'
import { createSession, createGuest, type CreatedSession } from '../sessions/createSession'
import { createProviderToken } from '../sessions/createProviderToken'
import type { Account } from '../state/SampleState'
import type { Interference, SeenRequest } from './Interference'
import type { TestRoom } from './TestRoom'

interface AddedBook extends GeneratedBook {
  words?: number
  chapters?: number
  seed?: number
  isListed?: boolean
}

/** What tests may ask of the server below `/server/test/`, each with one record. */
const testActions = {
  interfere: (room: TestRoom, interference: Interference): void => room.interfere(interference),

  takeBack: (room: TestRoom, { address }: { address?: string }): void => room.takeBack(address),

  setReachable(room: TestRoom, { isReachable }: { isReachable: boolean }): void {
    room.isReachable = isReachable
  },

  /** The requests since the last call, oldest first. */
  takeRequests: (room: TestRoom): SeenRequest[] => room.seenRequests.splice(0),

  /** The mails since the last call, oldest first. */
  takeMails: ({ backEnd }: TestRoom): Mail[] => backEnd.services.mails.splice(0),

  /** A token with which the provider's user can sign in once. */
  giveToken: ({ backEnd }: TestRoom, { provider }: { provider: string }): string =>
    createProviderToken(backEnd.services.state, provider),

  /** Serves a generated book, or one with the given text, `isListed` in the catalogue too; gives its id. */
  async addBook(
    { backEnd }: TestRoom,
    { words = 0, chapters = 0, seed = 1, isListed = false, ...options }: AddedBook,
  ): Promise<string> {
    const publication = await generateBook(words, chapters, seed, options)
    backEnd.services.publications.add(publication, isListed)
    return publication.id
  },

  /** Every caller finds a note before each tenth paragraph of a book. */
  addParaNotes({ backEnd }: TestRoom, { bookId, count = 1000 }: { bookId: string; count?: number }): void {
    const notes = Array.from({ length: count }, (_none, index) => ({
      id: `common-note-${index}`,
      paragraphId: `para_${(index + 1) * 10}`,
      note: `Note ${index + 1}: what has changed since the last one?`,
      position: MaterialPositions.BEFORE_PARAGRAPH,
      createdAt: 1,
      modifiedAt: 1,
    }))
    backEnd.services.commonNotes.set(bookId, notes)
  },

  /** Lists a specimen of the book styles in the catalogue, so that the reader opens it. */
  async listSpecimen({ backEnd }: TestRoom, { id }: { id: string }): Promise<void> {
    backEnd.services.publications.add(await buildSpecimen(id), true)
  },

  /** Serves so many generated records in place of the works. */
  generateCatalogue({ backEnd }: TestRoom, { count, seed }: { count: number; seed?: number }): void {
    backEnd.services.publications.replaceCatalogue(generateCatalogue(count, seed).libraryView)
  },

  /** Tells the installed applications of a newer version. */
  release({ backEnd }: TestRoom, release: Services['release']): void {
    Object.assign(backEnd.services.release, release)
  },

  /** Signs a user in; fields of the account can be set, such as `adminRole`. */
  async signIn({ backEnd }: TestRoom, account: Partial<Account>): Promise<CreatedSession> {
    const { accounts } = backEnd.services.state
    const existing = accounts.find(({ id }) => id === account.id)
    if (existing) Object.assign(existing, account)
    else accounts.push({ ...createGuest(account.id), active: 'Approved', ...account })
    return createSession(backEnd.services, existing?.id ?? accounts.at(-1)?.id)
  },

  /** The user has read so many paragraphs of a book: two of every three, from the first one on. */
  async addReadParagraphs(
    { backEnd }: TestRoom,
    { userId, bookId, count }: { userId: string; bookId: string; count: number },
  ): Promise<void> {
    const { documents } = backEnd.services
    const { user } = await documents.grantDocuments(userId)
    const numbers = Array.from({ length: count }, (_none, index) => Math.floor(index * 1.5) + 1)
    const ranges = numbers.map((number) => ({ range: `${number}.0.9`, words: 2 }))
    const record = createBookProgress(bookId, ranges, Date.now())
    await documents.database(`user_${user}_rw`).put({ ...record, _id: `${record._id}_${user}` })
  },

  /** Gives the user a compilation of so many narrated excerpts, from two books in turn; tells its id. */
  async addCompilation(
    { backEnd: { services } }: TestRoom,
    { userId, ...compilation }: { userId: string; title: string; count: number },
  ): Promise<string> {
    const documents = await longCompilation(services.publications, compilation)
    await writeDocuments(userId, services, async () => documents)
    return documents[0]._id
  },

  /** Signs in the reader who has 400 notes, bookmarks, compilations and progress. */
  async signInReader({ backEnd }: TestRoom): Promise<CreatedSession> {
    await addSampleReaders(backEnd.services)
    return createSession(backEnd.services, experiencedReader)
  },
}

export type TestActions = typeof testActions

export async function callTestAction(room: TestRoom, name: string, body: Buffer): Promise<unknown> {
  const action = Object.hasOwn(testActions, name) ? testActions[name as keyof TestActions] : undefined
  if (!action) throw new Error(`There is no test action "${name}".`)
  return (action as (room: TestRoom, data: unknown) => unknown)(room, JSON.parse(body.toString() || '{}'))
}
