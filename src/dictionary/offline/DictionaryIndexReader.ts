import { AssetTypes } from '@/core/constants/files/AssetTypes'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { ByteRange, DictionaryFiles, FailedRead, IndexFile } from '@/dictionary/offline/DictionaryFiles'
import type { IndexFamilies, LetterIndex } from '@/dictionary/offline/wordIndex'

/** The part of a publication's file map that is needed here. */
export interface FileMapView {
  getAssetsFile(assetType: typeof AssetTypes.CONTENT): string[]
}

/** The indexes in memory, by dictionary id. */
export type WordIndex = Record<string, IndexFamilies | undefined> & {
  /**
   * The ids of the dictionaries, in the order in which they were loaded. An index that is loaded twice is listed twice.
   */
  dictNames: string[]
}

/** The names of all index files contain this text. */
const INDEX_FILE_MARK = 'index_'

/** Parses a name such as "index_stem_A.json". The family of plain words is "", as in "index__A.json". */
function parseIndexFileName(fileName: string): { family: string; letter: string } {
  const [, family = '', letter = ''] = /_([^_]*)_([^.]*)/.exec(fileName) ?? []
  return { family, letter }
}

async function parseIndexes(files: readonly IndexFile[]): Promise<IndexFamilies> {
  const families: IndexFamilies = {}
  for (const { fileName, data } of files) {
    const { family, letter } = parseIndexFileName(fileName)
    const letters = (families[family] ??= {})
    letters[letter] = JSON.parse(data) as LetterIndex
    // Large files take a while to parse. The pause between them lets the page respond.
    await PromiseUtils.wait(0)
  }
  return families
}

/** Loads the indexes of the dictionaries, and keeps them in memory. */
export class DictionaryIndexReader {
  readonly wordIndex = { dictNames: [] as string[] } as WordIndex
  private provider?: DictionaryFiles

  setProvider(provider: DictionaryFiles): void {
    this.provider = provider
  }

  /** Removes an index from memory. The next call of `getDictionaryIndexes` loads it again. */
  unloadIndex(dictId: string): void {
    delete this.wordIndex[dictId]
  }

  /**
   * Loads the indexes, unless all of them are in memory. If one file of a dictionary cannot be read, none of its files
   * is used, and `invalidResponses` contains the error. Throws if an index is damaged, but only after loading the
   * others.
   */
  async getDictionaryIndexes(
    dictIds: readonly string[],
    fileMaps: Readonly<Record<string, FileMapView>>,
  ): Promise<{ wordIndex: WordIndex; invalidResponses: FailedRead[] }> {
    const { wordIndex } = this
    if (dictIds.every((id) => wordIndex[id])) return { wordIndex, invalidResponses: [] }
    const loads = await Promise.allSettled(dictIds.map((id) => this.loadIndex(id, fileMaps[id])))
    const failedLoad = loads.find((load) => load.status === 'rejected')
    if (failedLoad) throw failedLoad.reason
    const invalidResponses = loads.flatMap((load) => (load.status === 'fulfilled' ? load.value : []))
    return { wordIndex, invalidResponses }
  }

  readByRange(
    fileName: string,
    dictId: string,
    ranges: readonly ByteRange[],
  ): Promise<unknown[] | FailedRead> {
    return this.getProvider().readByRange(fileName, dictId, ranges)
  }

  checkIsValidResponse<Response extends object>(
    response: Response | FailedRead,
  ): response is Exclude<Response, FailedRead> {
    return !('err' in response)
  }

  /** Loads the index of a dictionary. Returns an error for each file that could not be read. */
  private async loadIndex(dictId: string, fileMap?: FileMapView): Promise<FailedRead[]> {
    const names = (fileMap?.getAssetsFile(AssetTypes.CONTENT) ?? []).filter((name) =>
      name.includes(INDEX_FILE_MARK),
    )
    if (!names.length) return [{ err: new Error('The dictionary has no index'), dictId }]
    const responses = await Promise.all(names.map((name) => this.getProvider().readFile(name, dictId)))
    const files = responses.filter((response) => this.checkIsValidResponse(response))
    if (files.length < responses.length) {
      return responses.filter((response): response is FailedRead => !this.checkIsValidResponse(response))
    }
    this.wordIndex[dictId] = await parseIndexes(files)
    this.wordIndex.dictNames.push(dictId)
    return []
  }

  private getProvider(): DictionaryFiles {
    if (!this.provider) throw new Error('No data provider is set')
    return this.provider
  }
}
