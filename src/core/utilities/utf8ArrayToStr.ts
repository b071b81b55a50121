/** Despite its name, `ignoreBOM` keeps a byte order mark in the text, as `decodeInvalidUtf8` does. */
const strictDecoder = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true })

/** Skips invalid bytes. A replacement character would shift the offsets of all text after it. */
function decodeInvalidUtf8(bytes: Uint8Array): string {
  let text = ''
  let next = 0
  /** Reads the next continuation byte, which contains six bits of the character. */
  const readSixBits = (): number => (bytes[next++] ?? 0) & 0x3f
  while (next < bytes.length) {
    const firstByte = bytes[next++] ?? 0
    if (firstByte < 0x80) text += String.fromCharCode(firstByte)
    else if (firstByte < 0xc0 || firstByte > 0xf7) continue
    else if (firstByte < 0xe0) text += String.fromCharCode(((firstByte & 0x1f) << 6) | readSixBits())
    else if (firstByte < 0xf0)
      text += String.fromCharCode(((firstByte & 0x0f) << 12) | (readSixBits() << 6) | readSixBits())
    else {
      const code = ((firstByte & 0x07) << 18) | (readSixBits() << 12) | (readSixBits() << 6) | readSixBits()
      text += code > 0x10ffff ? '' : String.fromCodePoint(code)
    }
  }
  return text
}

export function utf8ArrayToStr(buffer: ArrayBuffer | Uint8Array): string {
  const bytes = buffer instanceof Uint8Array ? buffer : new Uint8Array(buffer)
  try {
    return strictDecoder.decode(bytes)
  } catch {
    return decodeInvalidUtf8(bytes)
  }
}
