import { randomBytes } from 'node:crypto'
import type { StoredDocument } from '@/core/StoredDocument'
import { copyDefaultCompilations } from '../documents/copyDefaultCompilations'
import type { Services } from '../Services'
import { createGuest } from '../sessions/createSession'
import { findAccount } from '../sessions/findAccount'
import { hashPassword } from '../sessions/passwords'
import type { Account, AssessmentResult } from '../state/SampleState'
import { addSampleStudyMaterials } from './addSampleStudyMaterials'
import { createSampleDocuments } from './createSampleDocuments'
import { createDefaultCompilation, createSampleCompilations } from './sampleCompilations'

/** The sample user with notes, progress and compilations. */
export const experiencedUserId = 'sample-reader'
const newUserId = 'sample-newcomer'
const administratorId = 'sample-librarian'

const dayMs = 86_400_000

/** The results of two assessments. During the second one, the user passed a level, which has its own result. */
const assessmentResults: AssessmentResult[] = [
  { level: 6, bookLevel: 3.62, masteryLevel: 3500, completed: false, daysAgo: 60 },
  { level: 6, bookLevel: 4, masteryLevel: 3800, completed: true, daysAgo: 20 },
  { level: 7, bookLevel: 4.37, masteryLevel: 4300, completed: false, daysAgo: 20 },
].map(({ daysAgo, ...result }, index) => ({
  ...result,
  completedMandatoryQuestions: true,
  // The time identifies a result, so no two results may have the same.
  passedAt: Date.now() - daysAgo * dayMs + index,
}))

interface SampleAccount extends Partial<Account> {
  id: string
  email: string
}

/** The accounts for trying out the application. The keys are descriptions, which are printed with the passwords. */
const sampleAccounts: Record<string, SampleAccount> = {
  'a user with notes and progress': {
    id: experiencedUserId,
    name: 'Wren Halloway',
    email: 'reader@lanternbook.example',
    assessmentResults,
  },
  'a new user': { id: newUserId, name: 'Tobias Quince', email: 'newcomer@lanternbook.example' },
  'an editor': {
    id: 'sample-editor',
    name: 'Rufus Penhale',
    email: 'editor@lanternbook.example',
    editorRole: true,
  },
  'an administrator': {
    id: administratorId,
    name: 'Ottoline Marsh',
    email: 'librarian@lanternbook.example',
    adminRole: true,
    editorRole: true,
  },
  'a user who has asked for the deletion of their account': {
    id: 'sample-leaver',
    name: 'Linus Farrow',
    email: 'leaver@lanternbook.example',
    deleteAfter: Date.now() + 20 * dayMs,
  },
}

/** `user` is the user's name on the document server. */
type CreateDocuments = (services: Services, user: string) => Promise<StoredDocument[]>

/**
 * Saves documents in the user's database. Adds the user's name to their ids, as the application does. The id of the
 * recent books already contains it.
 */
export async function saveUserDocuments(
  userId: string,
  services: Services,
  createDocuments: CreateDocuments,
): Promise<void> {
  const { user } = await services.documents.getSyncCredentials(userId)
  const documents = (await createDocuments(services, user)).map((document) => ({
    ...document,
    _id: document.type === 'RecentBook' ? document._id : `${document._id}_${user}`,
  }))
  await services.documents.getDatabase(`user_${user}_rw`).bulkDocs(documents)
}

/** Functions that create the documents of the sample accounts, by user id. */
const documentCreators: Record<string, CreateDocuments> = {
  [experiencedUserId]: async ({ publications }, user) => [
    ...createSampleDocuments(publications, user, experiencedUserId),
    ...(await createSampleCompilations(publications)),
  ],
  [administratorId]: ({ publications }) => createDefaultCompilation(publications),
}

/** Adds the sample accounts that do not exist yet, with their documents. */
export async function addSampleAccounts(services: Services): Promise<void> {
  const newAccounts = Object.values(sampleAccounts).filter(({ id }) => !findAccount(services.state, id))
  for (const account of newAccounts) {
    services.state.accounts.push({ ...createGuest(), active: 'Approved', ...account })
    const createDocuments = documentCreators[account.id]
    if (createDocuments) await saveUserDocuments(account.id, services, createDocuments)
    if (account.id === experiencedUserId) await addSampleStudyMaterials(services, account.id)
  }
  // The new user gets the default compilations, like everyone who registers. They are copies of the administrator's
  // compilations, so this has to run after the administrator's documents were saved.
  if (newAccounts.some(({ id }) => id === newUserId)) await copyDefaultCompilations(newUserId, services)
}

/** Sets new random passwords for the sample accounts, and prints them. So no password has to be in the code. */
export async function resetSamplePasswords({ state, saveState }: Services): Promise<void> {
  const emailLength = Math.max(...Object.values(sampleAccounts).map(({ email }) => email.length))
  console.log(`\nSample accounts:\n\n  ${'email'.padEnd(emailLength)}  password`)
  for (const [description, { id, email }] of Object.entries(sampleAccounts)) {
    const account = findAccount(state, id)
    // Only TypeScript needs this: `addSampleAccounts` has added all accounts, even those that users had deleted.
    if (!account) continue
    const password = randomBytes(6).toString('base64url')
    account.password = await hashPassword(password)
    console.log(`  ${email.padEnd(emailLength)}  ${password}  ${description}`)
  }
  console.log()
  saveState()
}
