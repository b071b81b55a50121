import { expect, test } from 'vitest'
import { ReadingRecord } from '@/progress/record/ReadingRecord'
import { deserialize, type InTextRangeLocator } from '@/reader/text/LocatorModel'
import { createProgressRange } from '@/reader/tracking/ProgressRange'

test('what is read again after a reset stays read and counts once, also on a page that knew it from before', () => {
  const read = (record: ReadingRecord, place: string): void => {
    const { startLocator, endLocator } = deserialize(place) as InTextRangeLocator
    record.add(endLocator, createProgressRange(startLocator, endLocator, 'reading'), 10)
  }
  const mine = new ReadingRecord()
  for (const place of ['2.0.50', '3.0.50']) read(mine, place)
  const other = new ReadingRecord(mine.build())

  mine.clear()
  other.join(mine.build())
  read(mine, '2.0.50')
  other.join(mine.build())
  expect(['para_2', 'para_3'].map((id) => other.isRead(id))).toEqual([true, false])
  expect([mine.todayWords, other.todayWords]).toEqual([30, 30])
  expect(other.getMerged({})).toHaveLength(1)
})

test('who reads on after a device whose clock is ahead is found there by that device too', () => {
  const ahead = Date.now() + 24 * 60 * 60 * 1000
  const first = new ReadingRecord({ ranges: [], readingArea: '10.0--11.9', placeAt: ahead })
  const second = new ReadingRecord(first.build())
  second.goTo('20.0--21.9')
  first.join(second.build())
  expect(first.readingArea).toBe('20.0--21.9')
  first.listenTo('5.0.3')
  second.join(first.build())
  expect(second.audioCurrentLocator).toBe('5.0.3')
})
