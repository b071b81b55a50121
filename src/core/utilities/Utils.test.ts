import { afterEach, expect, test, vi } from 'vitest'
import { Utils } from '@/core/utilities/Utils'

afterEach(() => vi.useRealTimers())

const bytes = (hex: string): ArrayBuffer =>
  Uint8Array.from(hex.split(' '), (byte) => parseInt(byte, 16)).buffer

const frame = '00 05 00 00 00 04 00 00 03 E8 00 00 04 4C'

test('word times are read frame by frame; what is left of a cut one is dropped', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementationOnce(() => undefined)
  const nextParagraph = frame.replace('00 05', 'FF FF')
  expect(Utils.parseRawIndex(bytes(`${frame} ${nextParagraph} ${frame} 00`))).toEqual({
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
])('the bytes %s read %j', (hex, text) => {
  expect(Utils.utf8ArrayToStr(bytes(hex))).toBe(text)
})

test.each([
  ['/state=abc&code=x', { state: 'abc', code: 'x' }],
  ['b=x=y&b=a%20b', { b: 'a%20b' }],
  ['b=x=y', { b: 'x' }],
  ['?isDevice=true', { '?isDevice': 'true' }],
])('the parameters of %s', (text, parameters) => {
  expect(Utils.parseUrlQuery(text)).toEqual(parameters)
})

test.each([
  [0, '0 b'],
  [1023, '1023 b'],
  [1024, '1.0 kb'],
  [1536, '1.5 kb'],
  [1024 ** 3, '1.0 gb'],
  [1024 ** 5, '1024.0 tb'],
])('%i bytes are %s', (count, text) => {
  expect(Utils.convertBytesToProperSize(count)).toBe(text)
})

test('paths, addresses and names', () => {
  expect(Utils.pathJoin(['/books/', '', 'a/b'])).toBe('books/a/b')
  expect(Utils.maskEmail('reader@example.org')).toBe('r..r@example.org')
  expect(Utils.encodeHex('Ab')).toBe('41-62')
  const parts = { clientUrl: 'https://a.example/', identifier: 'toad', userId: 'u1' }
  expect(Utils.buildPublicationLink({ ...parts, brand: 'qor' })).toBe('https://a.example/toad/?uid=u1&')
  expect(Utils.buildPublicationLink({ ...parts, userId: '', brand: 'qor' })).toBe('https://a.example/toad/?')
  expect(Utils.buildPublicationLink({ ...parts, brand: 'vorla' })).toBe('https://a.example/toad/?')
})

test('identifiers have their form and differ', () => {
  expect(Utils.shortUuid()).toMatch(/^[0-9a-f]{4}[89ab]{3}$/)
  expect(Utils.uuid()).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/)
  expect(Utils.uuid()).not.toBe(Utils.uuid())
  const text = Utils.randomCryptoString(30)
  expect(text).toHaveLength(30)
  expect(encodeURIComponent(text)).toBe(text)
})

test('times of reading and of the clock', () => {
  expect(Utils.estimateMinutesReadingTime(280)).toBe(2)
  expect(Utils.estimateNotRoundedHoursReadingTime(10_000)).toBe(1.19)
  expect([90.9, 1500].map((minutes) => Utils.getFormattedMinutes(minutes))).toEqual(['1:30', '1:00'])
})

test('an audio that never tells its duration is given up after two seconds', async () => {
  vi.useFakeTimers()
  const getDuration = vi.fn(() => NaN)
  const duration = Utils.waitDuration({ getDuration })
  await vi.advanceTimersByTimeAsync(2000)
  expect(await duration).toBeNaN()
  expect(getDuration).toHaveBeenCalledTimes(20)
})
