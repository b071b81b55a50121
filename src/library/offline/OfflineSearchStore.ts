import { AssetsManager } from '@/assets/AssetsManager'
import { AssetSources } from '@/core/constants/files/AssetSources'
import type { ActionStore } from '@/core/store'

/** An index for searching the books of one language offline. */
interface OfflineSearchDetails {
  size: number
  esIndexName: string
  lang: string
  searchId: string
  version: string
  isValid: boolean
}

export type OfflineSearchDetailsView = Pick<OfflineSearchDetails, 'size' | 'lang' | 'searchId'>

interface IndexRecord {
  lang?: string
  bookSize?: number
  esIndexName?: string
  searchId?: string
  version?: string
}

interface OfflineSearchState {
  details: OfflineSearchDetails[]
}

const SUMMARY_FILE = 'indexSummary.json'

const createIndexDetails = (lang: string, record: IndexRecord = {}): OfflineSearchDetails => {
  const { bookSize: size = 0, esIndexName = '', searchId = '', version = '' } = record
  return { size, esIndexName, lang, searchId, version, isValid: Boolean(searchId) }
}

/**
 * The search indexes on the device. Their folders are next to the folders of the publications. The page of saved
 * publications reads the ids of the indexes from this store, so that it neither lists nor deletes the indexes. At
 * present, no code calls `init`, so the store is always empty.
 */
export const OfflineSearchStore = {
  state: (): OfflineSearchState => ({ details: [] }),
  getters: {
    getIndexDetailsView: ({ details }: OfflineSearchState): OfflineSearchDetailsView[] =>
      details.map(({ size, lang, searchId }) => ({ size, lang, searchId })),
    getSearchIds: ({ details }: OfflineSearchState): string[] => details.map(({ searchId }) => searchId),
  },
  mutations: {
    setDetails(
      state: OfflineSearchState,
      {
        remoteDetails,
        libraryLanguages,
      }: { remoteDetails: Record<string, IndexRecord>; libraryLanguages: string[] },
    ): void {
      const records = Object.values(remoteDetails)
      state.details = libraryLanguages.map((language) =>
        createIndexDetails(
          language,
          records.find(({ lang }) => lang === language),
        ),
      )
    },
  },
  actions: {
    async init(
      store: ActionStore<OfflineSearchState, 'OfflineSearchStore'>,
      { libraryLanguages }: { libraryLanguages: string[] },
    ): Promise<void> {
      const remoteDetails = (await AssetsManager.readLibraryFile(
        SUMMARY_FILE,
        AssetSources.REMOTE,
      )) as Record<string, IndexRecord>
      store.commit('OfflineSearchStore/setDetails', { remoteDetails, libraryLanguages })
    },
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    OfflineSearchStore: typeof OfflineSearchStore
  }
}
