import { randomBytes } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { LibraryTexts } from '../files/LibraryTexts'
import { openStudyMaterials } from './openStudyMaterials'
import { replaceFile } from './replaceFile'
import type { SampleState } from './SampleState'

export interface LoadedState {
  state: SampleState
  /** Writes what has changed, before the answer that tells of it. */
  saveState: () => void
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
export function loadState(folder?: string): LoadedState {
  if (!folder) return { state: emptyState(), saveState: () => undefined }
  const kept = openStudyMaterials(join(folder, 'studyMaterials'))
  const path = join(folder, 'state.json')
  let written = existsSync(path) ? readFileSync(path, 'utf8') : ''
  const state: SampleState = {
    ...emptyState(),
    studyMaterials: kept.savedMaterials,
    // An older one holds the study materials too.
    ...(written && (JSON.parse(written) as Partial<SampleState>)),
  }
  const write = (): void => {
    kept.save(state.studyMaterials)
    const text = JSON.stringify({ ...state, studyMaterials: undefined })
    if (text === written) return
    replaceFile(path, text)
    written = text
  }
  function saveState(): void {
    try {
      write()
    } catch (error) {
      // Whoever has changed it hears of the failure. Undone, it is in nobody else's way.
      Object.assign(state, JSON.parse(written), { studyMaterials: kept.savedMaterials })
      throw error
    }
  }
  write()
  return { state, saveState }
}
