import { AssetTypes } from '@/core/constants/files/AssetTypes'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { ByteRange, DictionaryFiles, FailedRead, IndexFile } from '@/dictionary/offline/DictionaryFiles'
import type { IndexFamilies, LetterIndex } from '@/dictionary/offline/wordIndex'

/** What names the files of a publication. */
export interface FileMapView {
  getAssetsFile(assetType: typeof AssetTypes.CONTENT): string[]
}

/** The indexes of the dictionaries, by their ids. */
export type WordIndex = Record<string, IndexFamilies | undefined> & {
  /** In the order in which they were loaded. */
  dictNames: string[]
}

const INDEX_FILE = 'index_'

/** Such as "index_stem_A.json"; the family of plain words has no name. */
function readIndexName(fileName: string): { family: string; letter: string } {
  const [, family = '', letter = ''] = /_([^_]*)_([^.]*)/.exec(fileName) ?? []
  return { family, letter }
}

async function parseIndexes(files: readonly IndexFile[]): Promise<IndexFamilies> {
  const families: IndexFamilies = {}
  for (const { fileName, data } of files) {
    const { family, letter } = readIndexName(fileName)
    const letters = (families[family] ??= {})
    letters[letter] = JSON.parse(data) as LetterIndex
    // Somebody may be reading and listening meanwhile.
    await PromiseUtils.wait(0)
  }
  return families
}

/** Holds the indexes of the dictionaries in memory. */
export class DictionaryIndexReader {
  readonly wordIndex = { dictNames: [] as string[] } as WordIndex
  private provider?: DictionaryFiles

  setProvider(provider: DictionaryFiles): void {
    this.provider = provider
  }

  /** Of an updated dictionary: its old index leads to wrong places in the new files. */
  unloadIndex(dictId: string): void {
    delete this.wordIndex[dictId]
  }

  /** A dictionary is loaded whole or not at all; the next time it is tried again. */
  async getDictionaryIndexes(
    dictIds: readonly string[],
    fileMaps: Readonly<Record<string, FileMapView>>,
  ): Promise<{ wordIndex: WordIndex; invalidResponses: FailedRead[] }> {
    const { wordIndex } = this
    if (dictIds.every((id) => wordIndex[id])) return { wordIndex, invalidResponses: [] }
    const loads = await Promise.allSettled(dictIds.map((id) => this.load(id, fileMaps[id])))
    const broken = loads.find((load) => load.status === 'rejected')
    if (broken) throw broken.reason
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

  /** Gives what could not be read. */
  private async load(dictId: string, fileMap?: FileMapView): Promise<FailedRead[]> {
    const names = (fileMap?.getAssetsFile(AssetTypes.CONTENT) ?? []).filter((name) =>
      name.includes(INDEX_FILE),
    )
    if (!names.length) return [{ err: new Error('It has no index'), dictId }]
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
