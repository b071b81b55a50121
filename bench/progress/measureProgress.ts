import { ReadingRecord } from '@/progress/record/ReadingRecord'
import { InTextLocator } from '@/reader/text/LocatorModel'
import { createProgressRange } from '@/reader/tracking/ProgressRange'
import { fastest } from '../support/fastest'

const ADDED = 500
const QUESTIONS = 100_000

/** Two of every three paragraphs are read. */
const createRecord = (count: number): ReadingRecord =>
  new ReadingRecord({
    ranges: Array.from({ length: count }, (_none, index) => ({
      range: `${Math.floor(index * 1.5) + 1}.0.90`,
      type: 'audio',
      date: '2024-03-01T12:00:00.000Z',
      wordsCount: 21,
    })),
  })

function credit(record: ReadingRecord, first: number): void {
  for (let number = first; number < first + ADDED; number += 1) {
    const position = new InTextLocator(number, 90)
    record.addRange(position, createProgressRange(new InTextLocator(number, 0), position, 'audio'), 21)
  }
}

function ask(record: ReadingRecord, count: number): void {
  for (let index = 0; index < QUESTIONS; index += 1) record.isParagraphRead(`para_${index % count}`)
}

export async function measureProgress() {
  const [long, short] = [4700, 50]
  const time = async (run: (count: number) => void) => {
    const times = [await fastest(() => run(long)), await fastest(() => run(short))] as const
    return times[0] / times[1]
  }
  const records = new Map([long, short].map((count) => [count, createRecord(count)]))
  const recordOf = (count: number) => records.get(count) as ReadingRecord
  return {
    credit: await time((count) => credit(recordOf(count), 10_000)),
    question: await time((count) => ask(recordOf(count), short)),
    saving: await fastest(() => recordOf(long).toProgressData()),
  }
}
