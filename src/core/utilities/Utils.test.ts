import { afterEach, expect, test, vi } from 'vitest'
import { Utils } from '@/core/utilities/Utils'

afterEach(() => vi.useRealTimers())

const bytes = (hex: string): ArrayBuffer =>
  Uint8Array.from(hex.split(' '), (byte) => parseInt(byte, 16)).buffer

/** The frame of one word: paragraph 5, start offset 0, end offset 4, spoken from 1000 to 1100 ms. */
const wordFrame = '00 05 00 00 00 04 00 00 03 E8 00 00 04 4C'

test('parseRawIndex groups the word times by paragraph and ignores an incomplete frame at the end', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementationOnce(() => undefined)
  const otherParagraph = wordFrame.replace('00 05', 'FF FF')
  expect(Utils.parseRawIndex(bytes(`${wordFrame} ${otherParagraph} ${wordFrame} 00`))).toEqual({
    para_5: [
      [
        [1000, 1100],
        [1000, 1100],
      ],
      ['5.0.4', '5.0.4'],
    ],
    'para_-1': [[[1000, 1100]], ['-1.0.4']],
  })
  expect(warn).toHaveBeenCalledOnce()
  expect(Utils.parseRawIndex(new ArrayBuffer())).toEqual({})
})

test.each([
  ['F0 9F 93 96', '📖'],
  ['EF BB BF 61', '\uFEFFa'],
  ['80 C3 A9 FF E2 82 AC', 'é€'],
])('the UTF-8 bytes %s are decoded as %j', (hex, text) => {
  expect(Utils.utf8ArrayToStr(bytes(hex))).toBe(text)
})

test.each([
  ['/state=abc&code=x', { state: 'abc', code: 'x' }],
  ['b=x=y&b=a%20b', { b: 'a%20b' }],
  ['b=x=y', { b: 'x' }],
  ['?isDevice=true', { '?isDevice': 'true' }],
])('parseUrlQuery("%s") returns %o', (text, parameters) => {
  expect(Utils.parseUrlQuery(text)).toEqual(parameters)
})

test.each([
  [0, '0 b'],
  [1023, '1023 b'],
  [1024, '1.0 kb'],
  [1536, '1.5 kb'],
  [1024 ** 3, '1.0 gb'],
  [1024 ** 5, '1024.0 tb'],
])('the size of %i bytes is shown as "%s"', (count, text) => {
  expect(Utils.convertBytesToProperSize(count)).toBe(text)
})

test('pathJoin removes unnecessary slashes', () => {
  expect(Utils.pathJoin(['/books/', '', 'a/b'])).toBe('books/a/b')
})

test('maskEmail hides most of the name', () => {
  expect(Utils.maskEmail('reader@example.org')).toBe('r..r@example.org')
})

test('encodeHex joins the character codes with hyphens', () => {
  expect(Utils.encodeHex('Ab')).toBe('41-62')
})

test('a publication link contains the user id only in the Qor edition', () => {
  const parts = { clientUrl: 'https://a.example/', identifier: 'toad', userId: 'u1' }
  expect(Utils.buildPublicationLink({ ...parts, brand: 'qor' })).toBe('https://a.example/toad/?uid=u1&')
  expect(Utils.buildPublicationLink({ ...parts, userId: '', brand: 'qor' })).toBe('https://a.example/toad/?')
  expect(Utils.buildPublicationLink({ ...parts, brand: 'vorla' })).toBe('https://a.example/toad/?')
})

test('random identifiers have the right format and differ', () => {
  expect(Utils.shortUuid()).toMatch(/^[0-9a-f]{4}[89ab]{3}$/)
  expect(Utils.uuid()).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/)
  expect(Utils.uuid()).not.toBe(Utils.uuid())
  const text = Utils.randomCryptoString(30)
  expect(text).toHaveLength(30)
  expect(encodeURIComponent(text)).toBe(text)
})

test('the reading time is estimated at 140 words a minute', () => {
  expect(Utils.estimateMinutesReadingTime(280)).toBe(2)
  expect(Utils.estimateNotRoundedHoursReadingTime(10_000)).toBe(1.19)
})

test('getFormattedMinutes formats minutes since midnight as a time of day, also if they exceed 24 hours', () => {
  expect([90.9, 1500].map((minutes) => Utils.getFormattedMinutes(minutes))).toEqual(['1:30', '1:00'])
})

test('waitDuration returns NaN if the duration is still unknown after two seconds', async () => {
  vi.useFakeTimers()
  const getDuration = vi.fn(() => NaN)
  const duration = Utils.waitDuration({ getDuration })
  await vi.advanceTimersByTimeAsync(2000)
  expect(await duration).toBeNaN()
  expect(getDuration).toHaveBeenCalledTimes(20)
})
