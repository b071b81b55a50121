import { AssetsManager } from '@/assets/AssetsManager'
import { createFieldAccessors } from '@/core/createFieldAccessors'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { type DictionaryType, DictionaryTypeEnum } from '@/core/constants/materials/DictionaryTypeEnum'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/readerStore'
import { isRefusal } from '@/data/isRefusal'
import { RestClient } from '@/data/RestClient'
import { findMostSimilar, sortDefinitions } from '@/dictionary/offline/rankDefinitions'
import { DictionaryDataProvider } from '@/dictionary/offline/DictionaryDataProvider'
import { DictionaryDefinitions, type DefinitionsResponse } from '@/dictionary/offline/DictionaryDefinitions'
import { type DictionaryInfo, DictionaryView } from '@/dictionary/offline/DictionaryView'
import type { DefinitionsResult } from '@/dictionary/offline/LearnersEntry'
import { OfflineDictionaryEngine } from '@/dictionary/offline/OfflineDictionaryEngine'
import { splitSelection } from '@/dictionary/offline/splitSelection'

interface State {
  dictionaryView: DictionaryView
  word: string | null
  phrase: string | null
  currentDefinition: DictionaryDefinitions | null
  currentFullDefinition: DictionaryDefinitions | null
}

interface FoundInBoth {
  localDefs: DefinitionsResponse
  remoteDefs: DefinitionsResponse
}

type Store = ActionStore<State>
type DictsInfo = Record<string, DictionaryInfo>

const { SHORT, FULL } = DictionaryTypeEnum
/** The last catalogue, for a start without a network. */
const CATALOGUE_FILE = 'dictionaries.json'

const logger = getLogger('DictionaryStore')
const engine = new OfflineDictionaryEngine()
const { read } = createFieldAccessors<State>()

const getNothing = (): DefinitionsResponse => ({ dictionaryDefinition: { definitions: [] } })

async function ask<Answer>(action: string, data?: object): Promise<Answer> {
  const { data: answer } = await RestClient.restRequest<Answer>('get', 'Dict', action, data)
  if (isRefusal(answer)) throw new Error(`The server refuses ${action}`)
  return answer
}

async function loadCatalogue(): Promise<DictsInfo> {
  try {
    const dictsInfo = await ask<DictsInfo>('info')
    AssetsManager.writeFile(CATALOGUE_FILE, dictsInfo, AssetSources.FS).catch((error) =>
      logger.warn(`The catalogue of dictionaries is not kept: ${error}`),
    )
    return dictsInfo
  } catch (error) {
    logger.warn(`The last catalogue of dictionaries serves: ${error}`)
    return (await AssetsManager.readLibraryFile(CATALOGUE_FILE, AssetSources.FS)) as DictsInfo
  }
}

/** Brings the newest files of a dictionary to the device. */
async function prepareDictionary(id: string): Promise<void> {
  await AssetsManager.initBookAssets(id, true)
  const { isContentDownloaded, outdatedData } = await AssetsManager.getPublicationTrackingItemView(id)
  if (isContentDownloaded && outdatedData === 0) return
  if (isContentDownloaded) await AssetsManager.updatePublication(id)
  else await AssetsManager.downloadPublication(id)
  engine.unloadIndex(id)
}

async function findDownloaded(ids: string[]): Promise<string[]> {
  const views = await Promise.all(ids.map(AssetsManager.getPublicationTrackingItemView))
  return views.filter(({ isContentDownloaded }) => isContentDownloaded).map(({ id }) => id)
}

/** On the device, then on the server, which may know more. */
async function lookUp(view: DictionaryView, text: string, dictType: DictionaryType): Promise<FoundInBoth> {
  const ids = await findDownloaded(view.getDictIdsByType(dictType))
  const request = { dictionaryTermName: text }
  const localDefs = await engine
    .getDictionaryDefinition(request, ids, view.getDictsMeta())
    .catch((error): DefinitionsResponse => {
      logger.warn(`The dictionaries of the device do not answer: ${error}`)
      return getNothing()
    })
  const query = { termName: text, useDicts: JSON.stringify(ids) }
  const remoteDefs = await ask<DefinitionsResult>('definition', query).then(
    (dictionaryDefinition): DefinitionsResponse => ({ dictionaryDefinition }),
    getNothing,
  )
  return { localDefs, remoteDefs }
}

const hasFound = ({ localDefs, remoteDefs }: FoundInBoth): boolean =>
  [localDefs, remoteDefs].some(({ dictionaryDefinition }) => dictionaryDefinition?.count)

/** The learner's dictionary, whose files lie on the device. */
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
    /** One entry stays: that of the word itself, where several are found. */
    addCurrentDefinitions(
      state: State,
      { localDefs, remoteDefs, dictType, word }: FoundInBoth & { dictType: DictionaryType; word: string },
    ): void {
      const found = new DictionaryDefinitions(dictType)
      found.addDefs(localDefs)
      found.addDefs(remoteDefs)
      const nearest = findMostSimilar(word, found.definitions)
      found.definitions = nearest ? [nearest] : []
      state.currentDefinition = found
    },
    addCurrentFullDefinition(
      state: State,
      { fullDefinition, word }: { fullDefinition: DefinitionsResponse; word: string },
    ): void {
      const { dictionaryDefinition } = fullDefinition
      const definitions =
        dictionaryDefinition?.definitions && sortDefinitions(dictionaryDefinition.definitions, word)
      const found = new DictionaryDefinitions(FULL)
      found.addDefs({
        dictionaryDefinition: dictionaryDefinition && { ...dictionaryDefinition, definitions },
      })
      state.currentFullDefinition = found
    },
  },
  actions: {
    async downloadDict(store: Store): Promise<void> {
      try {
        engine.setDataProvider(new DictionaryDataProvider())
        store.commit('DictionaryStore/addDictsInfo', { dictsInfo: await loadCatalogue() })
      } catch (error) {
        logger.error(`get error on downloadDict error: ${error}`)
        return
      }
      const prepare = (id: string): Promise<void> =>
        prepareDictionary(id).catch((error) => logger.error(`get error on downloadDict error: ${error}`))
      await Promise.all(store.state.dictionaryView.getDictIdsByType(SHORT).map(prepare))
    },
    async uploadToMemoryIndexes({ state }: Store): Promise<void> {
      const load = async (id: string): Promise<void> => {
        const fileMap = await AssetsManager.getMapperById(id)
        const { invalidResponses } = await engine.getDictionaryIndexes([id], { [id]: fileMap })
        if (invalidResponses[0]) throw invalidResponses[0].err
      }
      const tryToLoad = (id: string): Promise<void> =>
        load(id).catch((error) => logger.error(`get error on uploadToMemoryIndexes error: ${error}`))
      await Promise.all(state.dictionaryView.getDictIdsByType(SHORT).map(tryToLoad))
    },

    async searchDictionaryTerms(
      { state }: Store,
      { criteria, numberTerms }: { criteria: string; numberTerms?: number },
    ): Promise<{ termNames: string[] }> {
      return engine.searchDictionaryTerms(criteria, numberTerms, state.dictionaryView.getDictIdsByType(SHORT))
    },
    async findShortDefinitionByWord(store: Store, { word }: { word: string }): Promise<void> {
      store.commit('DictionaryStore/addSearchWord', { word })
    },
    async findShortDefinitionBySelection(
      store: Store,
      { selectedText }: { selectedText: string },
    ): Promise<void> {
      const { word, phrase } = splitSelection(selectedText)
      store.commit('DictionaryStore/addSearchWord', { word })
      store.commit('DictionaryStore/addSearchPhrase', { phrase })
    },

    /** The word only when nobody knows the phrase. */
    async findShortDefinition(
      store: Store,
      { word, phrase, dictType }: { word: string; phrase: string; dictType: DictionaryType },
    ): Promise<DictionaryDefinitions | null> {
      const { dictionaryView } = store.state
      let [found, searched] = [await lookUp(dictionaryView, phrase, dictType), phrase]
      if (!hasFound(found)) [found, searched] = [await lookUp(dictionaryView, word, dictType), word]
      store.commit('DictionaryStore/addCurrentDefinitions', { ...found, dictType, word: searched })
      return store.state.currentDefinition
    },
    async findFullDictionaryDefinition(
      store: Store,
      { searchTerm, dictionaryId }: { searchTerm: string; dictionaryId: string },
    ): Promise<DefinitionsResponse> {
      const query = { word: searchTerm, dictionaryId: JSON.stringify(dictionaryId) }
      const fullDefinition = { dictionaryDefinition: await ask<DefinitionsResult>('fulldefinition', query) }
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
