import { expect, test } from 'vitest'
import { ReadingRecord } from '@/progress/record/ReadingRecord'
import { deserialize, type InTextRangeLocator } from '@/reader/text/LocatorModel'
import { createProgressRange } from '@/reader/tracking/ProgressRange'

test('merging a record that was reset keeps only what was read after the reset', () => {
  const addRange = (record: ReadingRecord, range: string): void => {
    const { startLocator, endLocator } = deserialize(range) as InTextRangeLocator
    record.addRange(endLocator, createProgressRange(startLocator, endLocator, 'reading'), 10)
  }
  const mine = new ReadingRecord()
  for (const range of ['2.0.50', '3.0.50']) addRange(mine, range)
  const other = new ReadingRecord(mine.toProgressData())

  mine.reset()
  other.mergeProgress(mine.toProgressData())
  addRange(mine, '2.0.50')
  other.mergeProgress(mine.toProgressData())
  expect(['para_2', 'para_3'].map((id) => other.isParagraphRead(id))).toEqual([true, false])
  expect([mine.wordsReadToday, other.wordsReadToday]).toEqual([30, 30])
  expect(other.getMergedRanges({})).toHaveLength(1)
})

test('the position of the latest move wins even if the clock of another device is a day ahead', () => {
  const tomorrow = Date.now() + 24 * 60 * 60 * 1000
  const first = new ReadingRecord({ ranges: [], readingArea: '10.0--11.9', placeAt: tomorrow })
  const second = new ReadingRecord(first.toProgressData())
  second.setReadingArea('20.0--21.9')
  first.mergeProgress(second.toProgressData())
  expect(first.readingArea).toBe('20.0--21.9')
  first.setAudioPosition('5.0.3')
  second.mergeProgress(first.toProgressData())
  expect(second.audioCurrentLocator).toBe('5.0.3')
})
