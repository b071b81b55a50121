import { AssetsManager } from '@/assets/AssetsManager'
import { createFieldAccessors } from '@/core/createFieldAccessors'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { type DictionaryType, DictionaryTypeEnum } from '@/core/constants/materials/DictionaryTypeEnum'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/readerStore'
import { requestOrThrow } from '@/data/requestOrThrow'
import { findMostSimilarEntry, sortDefinitions } from '@/dictionary/offline/rankDefinitions'
import { DictionaryDataProvider } from '@/dictionary/offline/DictionaryDataProvider'
import { DictionaryDefinitions, type DefinitionsResponse } from '@/dictionary/offline/DictionaryDefinitions'
import { type DictionaryInfo, DictionaryView } from '@/dictionary/offline/DictionaryView'
import type { DefinitionsResult } from '@/dictionary/offline/LearnersEntry'
import { OfflineDictionaryEngine } from '@/dictionary/offline/OfflineDictionaryEngine'
import { splitSelection } from '@/dictionary/offline/splitSelection'

interface State {
  /** The available dictionaries. */
  dictionaryView: DictionaryView
  /** The first word of the selected text. */
  word: string | null
  /** The selected text without punctuation marks. */
  phrase: string | null
  /** The newest result from a short dictionary. */
  currentDefinition: DictionaryDefinitions | null
  /** The newest result from a full dictionary. */
  currentFullDefinition: DictionaryDefinitions | null
}

/** What a lookup has found in the downloaded dictionaries and on the server. */
interface LocalAndRemoteDefinitions {
  localDefs: DefinitionsResponse
  remoteDefs: DefinitionsResponse
}

type Store = ActionStore<State>
type DictsInfo = Record<string, DictionaryInfo>

const { SHORT, FULL } = DictionaryTypeEnum
/** This file contains a copy of the newest list of dictionaries, for a start without a connection. */
const DICTIONARY_LIST_FILE = 'dictionaries.json'

const logger = getLogger('DictionaryStore')
const engine = new OfflineDictionaryEngine()
const { read } = createFieldAccessors<State>()

const createEmptyResponse = (): DefinitionsResponse => ({ dictionaryDefinition: { definitions: [] } })

async function fetchData<Data>(action: string, query?: object): Promise<Data> {
  return (await requestOrThrow<Data>('get', 'Dict', action, query)).data
}

/** Fetches the list of dictionaries. If the request fails, returns the copy of the list that was fetched last. */
async function loadDictionaryList(): Promise<DictsInfo> {
  try {
    const dictsInfo = await fetchData<DictsInfo>('info')
    AssetsManager.writeFile(DICTIONARY_LIST_FILE, dictsInfo, AssetSources.FS).catch((error) =>
      logger.warn(`The list of dictionaries was not stored: ${error}`),
    )
    return dictsInfo
  } catch (error) {
    logger.warn(`The list of dictionaries was not loaded, so the stored one is used: ${error}`)
    return (await AssetsManager.readLibraryFile(DICTIONARY_LIST_FILE, AssetSources.FS)) as DictsInfo
  }
}

/** Downloads a dictionary, or updates it if it is outdated. */
async function updateDictionary(id: string): Promise<void> {
  await AssetsManager.initBookAssets(id, true)
  const { isContentDownloaded, outdatedData } = await AssetsManager.getPublicationTrackingItemView(id)
  if (isContentDownloaded && outdatedData === 0) return
  if (isContentDownloaded) await AssetsManager.updatePublication(id)
  else await AssetsManager.downloadPublication(id)
  // The old index does not match the new files.
  engine.unloadIndex(id)
}

/** Returns the ids of the dictionaries that are on the device. */
async function filterDownloaded(ids: string[]): Promise<string[]> {
  const views = await Promise.all(ids.map(AssetsManager.getPublicationTrackingItemView))
  return views.filter(({ isContentDownloaded }) => isContentDownloaded).map(({ id }) => id)
}

/** Looks up a text in the downloaded dictionaries, and on the server, which may have more dictionaries. */
async function findDefinitions(
  view: DictionaryView,
  text: string,
  dictType: DictionaryType,
): Promise<LocalAndRemoteDefinitions> {
  const downloadedIds = await filterDownloaded(view.getDictIdsByType(dictType))
  const request = { dictionaryTermName: text }
  const localDefs = await engine
    .getDictionaryDefinition(request, downloadedIds, view.getDictsMeta())
    .catch((error): DefinitionsResponse => {
      logger.warn(`Unable to search the downloaded dictionaries: ${error}`)
      return createEmptyResponse()
    })
  // `useDicts` tells the server which dictionaries are on this device.
  const query = { termName: text, useDicts: JSON.stringify(downloadedIds) }
  const remoteDefs = await fetchData<DefinitionsResult>('definition', query).then(
    (dictionaryDefinition): DefinitionsResponse => ({ dictionaryDefinition }),
    createEmptyResponse,
  )
  return { localDefs, remoteDefs }
}

const hasDefinitions = ({ localDefs, remoteDefs }: LocalAndRemoteDefinitions): boolean =>
  [localDefs, remoteDefs].some(({ dictionaryDefinition }) => dictionaryDefinition?.count)

/**
 * The learner's dictionary. It can be used offline, because its files are downloaded. The application does not use it
 * yet: the layout does not show `Dictionary.vue`, and the dictionary popup of the reader uses `WikiStore` instead.
 */
export const DictionaryStore = {
  state: (): State => ({
    dictionaryView: new DictionaryView(),
    word: null,
    phrase: null,
    currentDefinition: null,
    currentFullDefinition: null,
  }),
  getters: {
    getAllDictIds: ({ dictionaryView }: State): string[] => dictionaryView.getAllDictIds(),
    getCurrentWord: read('word'),
    getCurrentPhrase: read('phrase'),
    getCurrentDefinition: read('currentDefinition'),
    getCurrentFullDefinition: read('currentFullDefinition'),
  },
  mutations: {
    addDictsInfo({ dictionaryView }: State, { dictsInfo }: { dictsInfo: DictsInfo }): void {
      for (const { bookSize, dictType, id, name, originalId = null } of Object.values(dictsInfo)) {
        dictionaryView.addDict({ bookSize, dictType, id, name, originalId })
      }
    },
    addSearchWord(state: State, { word }: { word: string }): void {
      state.word = word
    },
    addSearchPhrase(state: State, { phrase }: { phrase: string }): void {
      state.phrase = phrase
    },
    /**
     * Sets the result from a short dictionary. Of all entries that were found, it keeps the one that is most similar to
     * the word.
     */
    addCurrentDefinitions(
      state: State,
      {
        localDefs,
        remoteDefs,
        dictType,
        word,
      }: LocalAndRemoteDefinitions & { dictType: DictionaryType; word: string },
    ): void {
      const result = new DictionaryDefinitions(dictType)
      result.addDefs(localDefs)
      result.addDefs(remoteDefs)
      const entry = findMostSimilarEntry(word, result.definitions)
      result.definitions = entry ? [entry] : []
      state.currentDefinition = result
    },
    addCurrentFullDefinition(
      state: State,
      { fullDefinition, word }: { fullDefinition: DefinitionsResponse; word: string },
    ): void {
      const { dictionaryDefinition } = fullDefinition
      const definitions =
        dictionaryDefinition?.definitions && sortDefinitions(dictionaryDefinition.definitions, word)
      const result = new DictionaryDefinitions(FULL)
      result.addDefs({
        dictionaryDefinition: dictionaryDefinition && { ...dictionaryDefinition, definitions },
      })
      state.currentFullDefinition = result
    },
  },
  actions: {
    /**
     * Downloads or updates the short dictionaries. After that, `uploadToMemoryIndexes` must be dispatched. Never
     * rejects.
     */
    async downloadDict(store: Store): Promise<void> {
      try {
        engine.setDataProvider(new DictionaryDataProvider())
        store.commit('DictionaryStore/addDictsInfo', { dictsInfo: await loadDictionaryList() })
      } catch (error) {
        logger.error(`get error on downloadDict error: ${error}`)
        return
      }
      const tryToUpdate = (id: string): Promise<void> =>
        updateDictionary(id).catch((error) => logger.error(`get error on downloadDict error: ${error}`))
      await Promise.all(store.state.dictionaryView.getDictIdsByType(SHORT).map(tryToUpdate))
    },
    /** Loads the indexes of the short dictionaries into memory. Never rejects. */
    async uploadToMemoryIndexes({ state }: Store): Promise<void> {
      const loadIndex = async (id: string): Promise<void> => {
        const fileMap = await AssetsManager.getMapperById(id)
        const { invalidResponses } = await engine.getDictionaryIndexes([id], { [id]: fileMap })
        if (invalidResponses[0]) throw invalidResponses[0].err
      }
      const tryToLoad = (id: string): Promise<void> =>
        loadIndex(id).catch((error) => logger.error(`get error on uploadToMemoryIndexes error: ${error}`))
      await Promise.all(state.dictionaryView.getDictIdsByType(SHORT).map(tryToLoad))
    },

    /** Returns the terms of the short dictionaries that begin with `criteria`. */
    async searchDictionaryTerms(
      { state }: Store,
      { criteria, numberTerms }: { criteria: string; numberTerms?: number },
    ): Promise<{ termNames: string[] }> {
      return engine.searchDictionaryTerms(criteria, numberTerms, state.dictionaryView.getDictIdsByType(SHORT))
    },
    /** Despite its name, only sets the word. `findShortDefinition` looks it up. */
    async findShortDefinitionByWord(store: Store, { word }: { word: string }): Promise<void> {
      store.commit('DictionaryStore/addSearchWord', { word })
    },
    /**
     * Despite its name, only sets the word and the phrase. `Dictionary.vue` then opens a popup, which looks them up
     * with `findShortDefinition`.
     */
    async findShortDefinitionBySelection(
      store: Store,
      { selectedText }: { selectedText: string },
    ): Promise<void> {
      const { word, phrase } = splitSelection(selectedText)
      store.commit('DictionaryStore/addSearchWord', { word })
      store.commit('DictionaryStore/addSearchPhrase', { phrase })
    },

    /** Looks up the phrase or, if it has no definition, the word. */
    async findShortDefinition(
      store: Store,
      { word, phrase, dictType }: { word: string; phrase: string; dictType: DictionaryType },
    ): Promise<DictionaryDefinitions | null> {
      const { dictionaryView } = store.state
      let searchedText = phrase
      let found = await findDefinitions(dictionaryView, phrase, dictType)
      if (!hasDefinitions(found)) {
        searchedText = word
        found = await findDefinitions(dictionaryView, word, dictType)
      }
      store.commit('DictionaryStore/addCurrentDefinitions', { ...found, dictType, word: searchedText })
      return store.state.currentDefinition
    },
    /** Looks up a text in one full dictionary, which is on the server. */
    async findFullDictionaryDefinition(
      store: Store,
      { searchTerm, dictionaryId }: { searchTerm: string; dictionaryId: string },
    ): Promise<DefinitionsResponse> {
      // The server expects JSON, so the id is in quotation marks.
      const query = { word: searchTerm, dictionaryId: JSON.stringify(dictionaryId) }
      const fullDefinition = {
        dictionaryDefinition: await fetchData<DefinitionsResult>('fulldefinition', query),
      }
      store.commit('DictionaryStore/addCurrentFullDefinition', { fullDefinition, word: searchTerm })
      return fullDefinition
    },
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    DictionaryStore: typeof DictionaryStore
  }
}
