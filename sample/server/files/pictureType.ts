const signatures: [type: string, start: RegExp][] = [
  ['image/png', /^\x89PNG\r\n\x1a\n/],
  ['image/jpeg', /^\xff\xd8\xff/],
  ['image/webp', /^RIFF....WEBP/s],
]

/** Told from the bytes; what the sender says about them counts nothing. */
export function pictureType(bytes: Buffer): string | undefined {
  const start = bytes.subarray(0, 16).toString('latin1')
  return signatures.find(([, signature]) => signature.test(start))?.[0]
}
