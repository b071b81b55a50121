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
  /** Writes the changes to the disk. Call it before sending a response that reports them as saved. */
  saveState: () => void
}

const publishedSetFields = {
  type: 'LibrarySet',
  isOriginal: true,
  publicationStatus: PublicationStatuses.PUBLISHED,
  createdAt: Date.UTC(2025, 0, 1),
  statusModifiedAt: Date.UTC(2025, 0, 1),
} as const

const createEmptyState = (): SampleState => ({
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
  librarySets: LibraryTexts.librarySets.map((set) => ({ ...publishedSetFields, ...set })),
  accessStatuses: {},
  erasedBooks: [],
  defaultStudyGuides: {},
  studyMaterials: [],
})

/** Loads the state from a folder. Without a folder, it is kept in memory only. */
export function loadState(folder?: string): LoadedState {
  if (!folder) return { state: createEmptyState(), saveState: () => undefined }
  const materialStore = openStudyMaterials(join(folder, 'studyMaterials'))
  const path = join(folder, 'state.json')
  let savedJson = existsSync(path) ? readFileSync(path, 'utf8') : ''
  const state: SampleState = {
    ...createEmptyState(),
    studyMaterials: materialStore.savedMaterials,
    // Older versions have stored the study materials in this file, too.
    ...(savedJson && (JSON.parse(savedJson) as Partial<SampleState>)),
  }
  const writeChanges = (): void => {
    materialStore.save(state.studyMaterials)
    const json = JSON.stringify({ ...state, studyMaterials: undefined })
    if (json === savedJson) return
    replaceFile(path, json)
    savedJson = json
  }
  function saveState(): void {
    try {
      writeChanges()
    } catch (error) {
      // Undo the changes. Otherwise, every later request would try to save them again, and fail too.
      Object.assign(state, JSON.parse(savedJson), { studyMaterials: materialStore.savedMaterials })
      throw error
    }
  }
  // Saves the secret of a new state. `saveState` can only undo changes if there is a saved state.
  writeChanges()
  return { state, saveState }
}
