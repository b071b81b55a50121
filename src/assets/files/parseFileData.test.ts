import { expect, test } from 'vitest'
import { parseFileData } from '@/assets/files/parseFileData'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { ReadEncodings } from '@/core/constants/files/ReadEncodings'

const { ARRAY_BUFFER, BINARY, BLOB, PARSED_JSON, UTF8 } = ReadEncodings
const toBytes = (text: string): ArrayBuffer => Uint8Array.from(new TextEncoder().encode(text)).buffer

test.each([
  [{ a: 1 }, 'application/json', '{\n  "a": 1\n}'],
  ['<p>text</p>', 'text/html', '<p>text</p>'],
  [toBytes('audio'), 'audio/x-m4a', 'audio'],
])('parseFileData converts %o to a blob of type %s', async (data, type, text) => {
  const blob = parseFileData(data, BLOB)
  expect([blob.type, await blob.text()]).toEqual([type, text])
})

test('bytes, text and objects are converted to the requested encoding', () => {
  expect(parseFileData(toBytes('{"a":"𝄞"}'), PARSED_JSON)).toEqual({ a: '𝄞' })
  expect(parseFileData('[1]', PARSED_JSON)).toEqual([1])
  expect(parseFileData({ a: 1 }, UTF8)).toBe('{"a":1}')
})

test.each([
  ['plain text', BLOB],
  ['{broken', PARSED_JSON],
  ['text', ARRAY_BUFFER],
  ['text', BINARY],
])('converting "%s" to %s throws', (data, encoding) => {
  const failure = expect.objectContaining({ type: ErrorTypes.PARSE_ERROR })
  expect(() => parseFileData(data, encoding)).toThrow(failure)
})
