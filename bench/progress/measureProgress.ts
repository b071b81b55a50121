import { ReadingRecord } from '@/progress/record/ReadingRecord'
import { InTextLocator } from '@/reader/text/LocatorModel'
import { createProgressRange } from '@/reader/tracking/ProgressRange'
import { getFastestTime } from '../support/getFastestTime'

const ADDED_PARAGRAPHS = 500
const QUERIES = 100_000
/** The numbers of ranges in the two records that are compared. */
const LONG_RECORD = 4700
const SHORT_RECORD = 50

/** Creates the record of a user who has read two of every three paragraphs. */
const createRecord = (count: number): ReadingRecord =>
  new ReadingRecord({
    ranges: Array.from({ length: count }, (_none, index) => ({
      range: `${Math.floor(index * 1.5) + 1}.0.90`,
      type: 'audio',
      date: '2024-03-01T12:00:00.000Z',
      wordsCount: 21,
    })),
  })

function addReadParagraphs(record: ReadingRecord, first: number): void {
  for (let number = first; number < first + ADDED_PARAGRAPHS; number += 1) {
    const position = new InTextLocator(number, 90)
    record.addRange(position, createProgressRange(new InTextLocator(number, 0), position, 'audio'), 21)
  }
}

function queryParagraphs(record: ReadingRecord, count: number): void {
  for (let index = 0; index < QUERIES; index += 1) record.isParagraphRead(`para_${index % count}`)
}

export async function measureProgress() {
  /** Returns the time for the long record, relative to the short one. */
  const getTimeRatio = async (run: (count: number) => void) => {
    const longTime = await getFastestTime(() => run(LONG_RECORD))
    return longTime / (await getFastestTime(() => run(SHORT_RECORD)))
  }
  const records = new Map([LONG_RECORD, SHORT_RECORD].map((count) => [count, createRecord(count)]))
  const getRecord = (count: number) => records.get(count) as ReadingRecord
  return {
    adding: await getTimeRatio((count) => addReadParagraphs(getRecord(count), 10_000)),
    querying: await getTimeRatio((count) => queryParagraphs(getRecord(count), SHORT_RECORD)),
    saving: await getFastestTime(() => getRecord(LONG_RECORD).toProgressData()),
  }
}
