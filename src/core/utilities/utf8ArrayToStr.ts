const strictDecoder = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true })

/** Skips invalid bytes. A replacement character would shift the offsets of all text after it. */
function decodeInvalidUtf8(bytes: Uint8Array): string {
  let text = ''
  let next = 0
  /** Returns the six bits that the next continuation byte contains. */
  const low6 = (): number => (bytes[next++] ?? 0) & 0x3f
  while (next < bytes.length) {
    const lead = bytes[next++] ?? 0
    if (lead < 0x80) text += String.fromCharCode(lead)
    else if (lead < 0xc0 || lead > 0xf7) continue
    else if (lead < 0xe0) text += String.fromCharCode(((lead & 0x1f) << 6) | low6())
    else if (lead < 0xf0) text += String.fromCharCode(((lead & 0x0f) << 12) | (low6() << 6) | low6())
    else {
      const code = ((lead & 0x07) << 18) | (low6() << 12) | (low6() << 6) | low6()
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
