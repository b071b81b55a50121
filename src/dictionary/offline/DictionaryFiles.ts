/** The result if a file of a dictionary could not be read. */
export interface FailedRead {
  err: unknown
  dictId: string
}

export interface IndexFile {
  data: string
  fileName: string
}

/** A part of a file, in bytes. The byte at `end` is not included. */
export type ByteRange = [start: number, end: number]

type ReadText = (dictId: string, fileName: string) => Promise<string>
type ReadChunk = (dictId: string, fileName: string, range: { start: number; end: number }) => Promise<string>

/**
 * Reads the files of dictionaries with the given functions. The methods return errors and never reject, so that a
 * lookup continues with the other dictionaries.
 */
export class DictionaryFiles {
  constructor(
    private readonly readText: ReadText,
    private readonly readChunk: ReadChunk,
  ) {}

  async readFile(fileName: string, dictId: string): Promise<IndexFile | FailedRead> {
    try {
      return { data: await this.readText(dictId, fileName), fileName }
    } catch (err) {
      return { err, dictId }
    }
  }

  /**
   * Returns the records in these ranges, the last one first. `findMostSimilarEntry` depends on this order: if several
   * entries are equally similar to the searched text, it returns the first one.
   */
  async readByRange(
    fileName: string,
    dictId: string,
    ranges: readonly ByteRange[],
  ): Promise<unknown[] | FailedRead> {
    try {
      const records: unknown[] = []
      for (const [start, end] of ranges.toReversed()) {
        records.push(JSON.parse(await this.readChunk(dictId, fileName, { start, end })))
      }
      return records
    } catch (err) {
      return { err, dictId }
    }
  }
}
