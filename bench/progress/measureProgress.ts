import { ReadingRecord } from '@/progress/record/ReadingRecord'
import { InTextLocator } from '@/reader/text/LocatorModel'
import { createProgressRange } from '@/reader/tracking/ProgressRange'
import { getFastestTime } from '../support/getFastestTime'

const ADDED_PARAGRAPHS = 500
const QUERIES = 100_000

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
  const [long, short] = [4700, 50]
  const time = async (run: (count: number) => void) => {
    const times = [await getFastestTime(() => run(long)), await getFastestTime(() => run(short))] as const
    return times[0] / times[1]
  }
  const records = new Map([long, short].map((count) => [count, createRecord(count)]))
  const recordOf = (count: number) => records.get(count) as ReadingRecord
  return {
    adding: await time((count) => addReadParagraphs(recordOf(count), 10_000)),
    querying: await time((count) => queryParagraphs(recordOf(count), short)),
    saving: await getFastestTime(() => recordOf(long).toProgressData()),
  }
}
