import { EnglishTextUtils } from '@/core/text/EnglishTextUtils'
import { replaceLatinDiacritic } from '@/core/text/replaceLatinDiacritic'
import { DefinitionReshaper } from '@/dictionary/offline/DefinitionReshaper'
import type { DictionaryFiles, FailedRead } from '@/dictionary/offline/DictionaryFiles'
import {
  DictionaryIndexReader,
  type FileMapView,
  type WordIndex,
} from '@/dictionary/offline/DictionaryIndexReader'
import type { DictionaryInfo } from '@/dictionary/offline/DictionaryView'
import type { DefinitionsResult, ShortRecord, StoredEntry } from '@/dictionary/offline/LearnersEntry'
import {
  findWordsIndexByPrefix,
  findWordsIndexExactMatch,
  getOffsetFromWordIndex,
  getTermFromWordIndex,
  type IndexEntry,
  type LetterIndex,
  PLAIN_FAMILY,
  STEM_FAMILY,
} from '@/dictionary/offline/wordIndex'

interface DefinitionRequest {
  dictionaryTermName: string
  /** If set, only entries whose part of speech begins with this text are returned. */
  partOfspeech?: string
}

type DictionaryInfos = Readonly<Record<string, Pick<DictionaryInfo, 'name' | 'dictType'>>>
type DictionaryResult = DefinitionsResult['definitions'][number]

export interface OfflineDefinitions {
  dictionaryDefinition: DefinitionsResult
  invalidResponses: FailedRead[]
}

export const DEFINITIONS_FILE = 'definition.txt'

/** Returns the first letter without diacritics. Each letter has an index file with words and one with stems. */
export const getIndexLetter = (term: string): string => replaceLatinDiacritic(term).charAt(0)

export const getIndexStem = (term: string): string => EnglishTextUtils.stemmer(term).toUpperCase()

/**
 * Looks up words in the downloaded dictionaries. Before that, `setDataProvider` must be called, and then
 * `getDictionaryIndexes` for each dictionary. Otherwise, the lookup fails.
 */
export class OfflineDictionaryEngine {
  private readonly reader = new DictionaryIndexReader()

  setDataProvider(provider: DictionaryFiles): void {
    this.reader.setProvider(provider)
  }

  /** Loads the indexes of these dictionaries into memory. */
  getDictionaryIndexes(
    dictIds: readonly string[],
    fileMaps: Readonly<Record<string, FileMapView>>,
  ): Promise<{ wordIndex: WordIndex; invalidResponses: FailedRead[] }> {
    return this.reader.getDictionaryIndexes(dictIds, fileMaps)
  }

  /** Must be called after the files of a dictionary have changed. */
  unloadIndex(dictId: string): void {
    this.reader.unloadIndex(dictId)
  }

  getDictNames(): string[] {
    return this.reader.wordIndex.dictNames
  }

  /**
   * Returns the terms that begin with `criteria`, which must be in capital letters like the terms. If there are none,
   * returns the stems that begin with the stem of `criteria`. `numberTerms` limits the number for each dictionary.
   */
  searchDictionaryTerms(
    criteria: string,
    numberTerms: number | undefined,
    dictIds: readonly string[],
  ): { termNames: string[] } {
    const termNames = dictIds.flatMap((id) => {
      const { plain, stems } = this.getLetterIndexes(id, criteria)
      const matches = findWordsIndexByPrefix(criteria, plain)
      const found = matches.length ? matches : findWordsIndexByPrefix(getIndexStem(criteria), stems)
      return [...new Set(found.map(getTermFromWordIndex))].slice(0, numberTerms)
    })
    return { termNames }
  }

  /** Looks up a term in several dictionaries. `invalidResponses` contains the errors of those that cannot be read. */
  async getDictionaryDefinition(
    { dictionaryTermName, partOfspeech = '' }: DefinitionRequest,
    dictIds: readonly string[],
    dictionaryInfos: DictionaryInfos,
  ): Promise<OfflineDefinitions> {
    const searchTerm = dictionaryTermName.trim().toUpperCase()
    const results = await Promise.all(
      dictIds.map((id) => this.readDefinitions(id, searchTerm, partOfspeech, dictionaryInfos[id]!)),
    )
    const valid = results.filter((result) => this.reader.checkIsValidResponse(result))
    const definitions = valid.filter(({ definition }) => definition.length)
    return {
      dictionaryDefinition: {
        definitions,
        // Only the first dictionary counts here. If it has no entry or cannot be read, this is "".
        term: DefinitionReshaper.getTermFromDefinitionsResp(results as Partial<DictionaryResult>[]),
        searchTerm,
        count: definitions.length,
      },
      invalidResponses: results.filter(
        (result): result is FailedRead => !this.reader.checkIsValidResponse(result),
      ),
    }
  }

  /**
   * Looks up a term in one dictionary. If its records are damaged, returns the error instead of throwing it, so that
   * the results of the other dictionaries can still be used.
   */
  private async readDefinitions(
    dictionaryId: string,
    term: string,
    partOfSpeech: string,
    info: DictionaryInfos[string],
  ): Promise<DictionaryResult | FailedRead> {
    const { name: dictName, dictType } = info
    const ranges = this.findIndexEntries(dictionaryId, term).map(getOffsetFromWordIndex)
    if (!ranges.length) return { definition: [], dictName }
    const records = await this.reader.readByRange(DEFINITIONS_FILE, dictionaryId, ranges)
    if (!this.reader.checkIsValidResponse(records)) return records
    try {
      const entries = (records as (ShortRecord | StoredEntry)[]).map((record, index) => {
        const entry = DefinitionReshaper.remapPropety(record, info)
        return DefinitionReshaper.reGroupProp({
          ...entry,
          dictionaryId,
          inFlashcards: false,
          index,
          dictType,
        })
      })
      const definition = entries.filter((entry) =>
        DefinitionReshaper.getPartOfSpeech(entry).startsWith(partOfSpeech),
      )
      return { definition, dictName }
    } catch (err) {
      return { err, dictId: dictionaryId }
    }
  }

  /** Finds the entries of the term itself or, if there are none, those of words with the same stem. */
  private findIndexEntries(dictId: string, term: string): IndexEntry[] {
    const { plain, stems } = this.getLetterIndexes(dictId, term)
    const matches = findWordsIndexExactMatch(term, plain)
    return matches.length ? matches : findWordsIndexExactMatch(getIndexStem(term), stems)
  }

  /** Returns the indexes of words and of stems that begin with the same letter as the term. */
  private getLetterIndexes(dictId: string, term: string): { plain?: LetterIndex; stems?: LetterIndex } {
    const { [PLAIN_FAMILY]: plain, [STEM_FAMILY]: stems } = this.reader.wordIndex[dictId] ?? {}
    if (!plain || !stems) throw new Error(`No word index of the dictionary ${dictId}`)
    const letter = getIndexLetter(term)
    return { plain: plain[letter], stems: stems[letter] }
  }
}
