import { randomBytes } from 'node:crypto'
import type { StoredDocument } from '@/core/StoredDocument'
import { copyDefaultCompilations } from '../documents/copyDefaultCompilations'
import { listAllBooks } from '../files/listAllBooks'
import type { Services } from '../Services'
import { createGuest } from '../sessions/createSession'
import { findAccount } from '../sessions/findAccount'
import { hashPassword } from '../sessions/passwords'
import type { Account, AssessmentResult } from '../state/SampleState'
import { createDefaultCompilation, createSampleCompilations } from './sampleCompilations'
import { createSampleDocuments } from './createSampleDocuments'
import { addSampleStudyMaterials } from './addSampleStudyMaterials'

export const experiencedUserId = 'sample-reader'
const librarian = 'sample-librarian'
const newcomer = 'sample-newcomer'

const day = 86_400_000

/** Two tests; in the second one the third level was passed first. */
const finishedTests: AssessmentResult[] = [
  { level: 6, bookLevel: 3.62, masteryLevel: 3500, completed: false, daysAgo: 60 },
  { level: 6, bookLevel: 4, masteryLevel: 3800, completed: true, daysAgo: 20 },
  { level: 7, bookLevel: 4.37, masteryLevel: 4300, completed: false, daysAgo: 20 },
].map(({ daysAgo, ...result }, position) => ({
  ...result,
  completedMandatoryQuestions: true,
  passedAt: Date.now() - daysAgo * day + position,
}))

const readers: Partial<Account>[] = [
  {
    id: experiencedUserId,
    name: 'Wren Halloway',
    email: 'reader@lanternbook.example',
    assessmentResults: finishedTests,
  },
  { id: newcomer, name: 'Tobias Quince', email: 'newcomer@lanternbook.example' },
  {
    id: librarian,
    name: 'Ottoline Marsh',
    email: 'librarian@lanternbook.example',
    adminRole: true,
    editorRole: true,
  },
  { id: 'sample-editor', name: 'Rufus Penhale', email: 'editor@lanternbook.example', editorRole: true },
  {
    id: 'sample-leaver',
    name: 'Linus Farrow',
    email: 'leaver@lanternbook.example',
    deleteAfter: Date.now() + 20 * day,
  },
]

type CreateDocuments = (services: Services, user: string) => Promise<StoredDocument[]>

export async function saveUserDocuments(
  userId: string,
  services: Services,
  create: CreateDocuments,
): Promise<void> {
  const { user } = await services.documents.getSyncCredentials(userId)
  const owned = (await create(services, user)).map((document) => ({
    ...document,
    _id: `${document._id}_${user}`,
  }))
  await services.documents.getDatabase(`user_${user}_rw`).bulkDocs(owned)
}

const ownDocuments: Record<string, CreateDocuments> = {
  [experiencedUserId]: async ({ publications }, user) => [
    ...createSampleDocuments(listAllBooks(publications.getCatalogue()), user, experiencedUserId),
    ...(await createSampleCompilations(publications)),
  ],
  [librarian]: ({ publications }) => createDefaultCompilation(publications),
}

/** People to try the application with; the first has notes, progress and compilations. */
export async function addSampleAccounts(services: Services): Promise<void> {
  const added = readers.filter(({ id }) => !findAccount(services.state, id))
  for (const reader of added) {
    services.state.accounts.push({ ...createGuest(), active: 'Approved', ...reader })
    const create = reader.id && ownDocuments[reader.id]
    if (reader.id && create) await saveUserDocuments(reader.id, services, create)
    if (reader.id === experiencedUserId) await addSampleStudyMaterials(services, reader.id)
  }
  if (added.some(({ id }) => id === newcomer)) await copyDefaultCompilations(newcomer, services)
}

/** The passwords are new with every start, so that none is written down. */
export async function printSampleAccounts({ state, saveState, print }: Services): Promise<void> {
  for (const { id } of readers) {
    const account = findAccount(state, id)
    if (!account) continue
    const password = randomBytes(6).toString('base64url')
    account.password = await hashPassword(password)
    print(`Sign in as ${account.name}: ${account.email}, password ${password}`)
  }
  saveState()
}
