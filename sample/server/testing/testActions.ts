import { MaterialPositions } from '@/core/constants/materials/MaterialPositions'
import { generateBook, type GeneratedBookOptions } from '../../library/generateBook'
import { generateCatalogue } from '../../library/generateCatalogue'
import { buildSpecimen } from '../../library/specimen/buildSpecimen'
import type { SentEmail } from '../Services'
import { createSession, createGuest, type CreatedSession } from '../sessions/createSession'
import type { Account } from '../state/SampleState'
import { addSampleAccounts, experiencedUserId, saveUserDocuments } from '../users/addSampleAccounts'
import { createBookProgress } from '../users/createProgressDocuments'
import { createLongCompilation } from '../users/sampleCompilations'
import type { Interception, ReceivedRequest } from './Interception'
import type { TestBackEnd } from './TestBackEnd'

interface AddedBook extends GeneratedBookOptions {
  words?: number
  chapters?: number
  seed?: number
  isListed?: boolean
}

/** The functions that tests can call at `/server/test/NAME`. The second parameter is the body of the request. */
const testActions = {
  intercept(testBackEnd: TestBackEnd, interception: Interception): void {
    testBackEnd.intercept(interception)
  },

  /** Ends the interceptions with this URL, or all. Requests that were on hold continue. */
  stopIntercepting(testBackEnd: TestBackEnd, { url }: { url?: string } = {}): void {
    testBackEnd.stopIntercepting(url)
  },

  setReachable(testBackEnd: TestBackEnd, { isReachable }: { isReachable: boolean }): void {
    testBackEnd.isReachable = isReachable
  },

  /** Returns the requests since the last call, oldest first. */
  consumeRequests: (testBackEnd: TestBackEnd): ReceivedRequest[] => testBackEnd.receivedRequests.splice(0),

  /** Returns the emails since the last call, oldest first. */
  consumeEmails: ({ backEnd }: TestBackEnd): SentEmail[] => backEnd.services.sentEmails.splice(0),

  /**
   * Adds a book with generated text, or with the given text, and returns its id. With `isListed`, the book is also
   * added to the catalogue.
   */
  async addBook(
    { backEnd }: TestBackEnd,
    { words = 0, chapters = 0, seed = 1, isListed = false, ...options }: AddedBook,
  ): Promise<string> {
    const publication = await generateBook(words, chapters, seed, options)
    backEnd.services.publications.add(publication, isListed)
    return publication.id
  },

  /** Adds notes that all users receive, one before every tenth paragraph of a book. */
  addParaNotes({ backEnd }: TestBackEnd, { bookId, count = 1000 }: { bookId: string; count?: number }): void {
    const notes = Array.from({ length: count }, (_none, index) => ({
      id: `common-note-${index}`,
      paragraphId: `para_${(index + 1) * 10}`,
      note: `Note ${index + 1}: what has changed since the last one?`,
      position: MaterialPositions.BEFORE_PARAGRAPH,
      createdAt: 1,
      modifiedAt: 1,
    }))
    backEnd.services.notesForAllUsers.set(bookId, notes)
  },

  /** Adds a specimen of the book styles to the catalogue, because the reader opens only books from there. */
  async addSpecimenToCatalogue({ backEnd }: TestBackEnd, { id }: { id: string }): Promise<void> {
    backEnd.services.publications.add(await buildSpecimen(id), true)
  },

  /** Replaces the catalogue with generated records, which have no text. */
  generateCatalogue({ backEnd }: TestBackEnd, { count, seed }: { count: number; seed?: number }): void {
    backEnd.services.publications.replaceCatalogue(generateCatalogue(count, seed).libraryView)
  },

  /** Signs a user in. Creates the account if necessary, and sets the given fields, such as `adminRole`. */
  async signIn({ backEnd }: TestBackEnd, account: Partial<Account>): Promise<CreatedSession> {
    const { accounts } = backEnd.services.state
    const existing = accounts.find(({ id }) => id === account.id)
    if (existing) Object.assign(existing, account)
    else accounts.push({ ...createGuest(account.id), active: 'Approved', ...account })
    return createSession(backEnd.services, existing?.id ?? accounts.at(-1)?.id)
  },

  /** Records that the user has read `count` paragraphs of a book. Every third paragraph is left out. */
  async addReadParagraphs(
    { backEnd }: TestBackEnd,
    { userId, bookId, count }: { userId: string; bookId: string; count: number },
  ): Promise<void> {
    const { documents } = backEnd.services
    const { user } = await documents.getSyncCredentials(userId)
    const numbers = Array.from({ length: count }, (_none, index) => Math.floor(index * 1.5) + 1)
    const ranges = numbers.map((number) => ({ range: `${number}.0.9`, words: 2 }))
    const record = createBookProgress(bookId, [{ time: Date.now(), ranges }])
    await documents.getDatabase(`user_${user}_rw`).put({ ...record, _id: `${record._id}_${user}` })
  },

  /** Adds a compilation of `count` narrated excerpts from two books to the user's documents. Returns its id. */
  async addCompilation(
    { backEnd: { services } }: TestBackEnd,
    { userId, ...compilation }: { userId: string; title: string; count: number },
  ): Promise<string> {
    const documents = await createLongCompilation(services.publications, compilation)
    await saveUserDocuments(userId, services, async () => documents)
    return documents[0]._id
  },

  /** Adds the sample accounts. Signs in the user who has 400 notes, bookmarks, compilations and progress. */
  async signInSampleUser({ backEnd }: TestBackEnd): Promise<CreatedSession> {
    await addSampleAccounts(backEnd.services)
    return createSession(backEnd.services, experiencedUserId)
  },
}

export type TestActions = typeof testActions

export async function callTestAction(testBackEnd: TestBackEnd, name: string, body: Buffer): Promise<unknown> {
  const action = Object.hasOwn(testActions, name) ? testActions[name as keyof TestActions] : undefined
  if (!action) throw new Error(`Unknown test action: "${name}"`)
  return (action as (testBackEnd: TestBackEnd, data: unknown) => unknown)(
    testBackEnd,
    JSON.parse(body.toString() || '{}'),
  )
}
