import { randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { LibraryTexts } from '../files/LibraryTexts'
import type { SampleState } from './SampleState'

export interface OpenState {
  state: SampleState
  /** Writes what has changed, before the answer that tells of it. */
  keep: () => void
}

const publishedSet = {
  type: 'LibrarySet',
  isOriginal: true,
  publicationStatus: PublicationStatuses.PUBLISHED,
  createdAt: Date.UTC(2025, 0, 1),
  statusModifiedAt: Date.UTC(2025, 0, 1),
} as const

const emptyState = (): SampleState => ({
  secret: randomBytes(32).toString('hex'),
  accounts: [],
  removedIds: [],
  registrations: [],
  changedCredentials: {},
  sessions: [],
  tasks: [],
  providerTokens: [],
  uploads: [],
  typoReports: [],
  guestReadings: [],
  subscriptions: [],
  wordQuestions: [],
  links: [],
  written: { authors: {}, genres: {}, books: {} },
  studyCourses: [],
  studyGuides: [],
  librarySets: LibraryTexts.librarySets.map((set) => ({ ...publishedSet, ...set })),
  accessStatuses: {},
  erasedBooks: [],
  defaultStudyGuides: {},
  studyMaterials: [],
})

/** The state that the folder holds; without a folder it lasts as long as the server. */
export function openState(folder?: string): OpenState {
  if (!folder) return { state: emptyState(), keep: () => undefined }
  mkdirSync(folder, { recursive: true })
  const path = join(folder, 'state.json')
  let written = existsSync(path) ? readFileSync(path, 'utf8') : ''
  const state: SampleState = {
    ...emptyState(),
    ...(written && (JSON.parse(written) as Partial<SampleState>)),
  }
  const write = (): void => {
    const text = JSON.stringify(state)
    if (text === written) return
    writeFileSync(`${path}.new`, text, { mode: 0o600 })
    renameSync(`${path}.new`, path)
    written = text
  }
  function keep(): void {
    try {
      write()
    } catch (error) {
      // Whoever has changed it hears of the failure. Undone, it is in nobody else's way.
      Object.assign(state, JSON.parse(written))
      throw error
    }
  }
  write()
  return { state, keep }
}
