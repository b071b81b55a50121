import { expect, test } from 'vitest'
import { ReadingRecord } from '@/progress/record/ReadingRecord'
import { deserialize, type InTextRangeLocator } from '@/reader/text/LocatorModel'
import { createProgressRange } from '@/reader/tracking/ProgressRange'

/** Adds a range of 10 words. */
function addRange(record: ReadingRecord, range: string, type: 'reading' | 'audio' = 'reading'): void {
  const { startLocator, endLocator } = deserialize(range) as InTextRangeLocator
  record.addRange(endLocator, createProgressRange(startLocator, endLocator, type), 10)
}

test('a stored range that cannot be parsed is left out', () => {
  const range = { type: 'audio', date: '', wordsCount: 5 } as const
  const record = new ReadingRecord({
    ranges: [
      { ...range, range: 'broken' },
      { ...range, range: '2.0.50' },
    ],
  })
  expect(record.toProgressData().ranges).toEqual([{ ...range, range: '2.0.50' }])
})

test('an audio range replaces the range of the same paragraph that was read silently', () => {
  const record = new ReadingRecord()
  addRange(record, '9.0.9', 'reading')
  addRange(record, '9.0.9', 'audio')
  addRange(record, '9.0.9', 'audio')
  expect(record.toProgressData().ranges.map(({ type }) => type)).toEqual(['audio', 'audio'])
  expect(record.wordsReadToday).toBe(30)
})

test('what is read during a save remains unsaved', () => {
  const record = new ReadingRecord()
  addRange(record, '2.0.50')
  const { version } = record
  const sent = record.toProgressData()
  addRange(record, '3.0.50')
  record.onSaved(version, sent, sent)
  expect(record.hasUnsavedChanges).toBe(true)
})

test('the response to a save adds what the user has read on another device', () => {
  const record = new ReadingRecord()
  addRange(record, '2.0.50')
  const sent = record.toProgressData()
  const remoteRecord = new ReadingRecord(sent)
  addRange(remoteRecord, '3.0.50')
  record.onSaved(record.version, sent, remoteRecord.toProgressData())
  expect(['para_2', 'para_3'].map((id) => record.isParagraphRead(id))).toEqual([true, true])
})

test('merging a record that was reset keeps only what was read after the reset', () => {
  const localRecord = new ReadingRecord()
  for (const range of ['2.0.50', '3.0.50']) addRange(localRecord, range)
  const remoteRecord = new ReadingRecord(localRecord.toProgressData())

  localRecord.reset()
  remoteRecord.mergeProgress(localRecord.toProgressData())
  addRange(localRecord, '2.0.50')
  remoteRecord.mergeProgress(localRecord.toProgressData())
  expect(['para_2', 'para_3'].map((id) => remoteRecord.isParagraphRead(id))).toEqual([true, false])
  expect([localRecord.wordsReadToday, remoteRecord.wordsReadToday]).toEqual([30, 30])
  expect(remoteRecord.getMergedRanges({})).toHaveLength(1)
})

test('the position to which the user moved last wins, even if the clock of another device is a day ahead', () => {
  const tomorrow = Date.now() + 24 * 60 * 60 * 1000
  const localRecord = new ReadingRecord({ ranges: [], readingArea: '10.0--11.9', placeAt: tomorrow })
  const remoteRecord = new ReadingRecord(localRecord.toProgressData())
  remoteRecord.setReadingArea('20.0--21.9')
  localRecord.mergeProgress(remoteRecord.toProgressData())
  expect(localRecord.readingArea).toBe('20.0--21.9')
  localRecord.setAudioPosition('5.0.3')
  remoteRecord.mergeProgress(localRecord.toProgressData())
  expect(remoteRecord.audioCurrentLocator).toBe('5.0.3')
  // The user stays where they are, and resets the progress there.
  localRecord.reset()
  localRecord.setReadingArea('30.0--31.9', '30.0--31.9')
  remoteRecord.mergeProgress(localRecord.toProgressData())
  expect(remoteRecord.readingArea).toBe('30.0--31.9')
})
