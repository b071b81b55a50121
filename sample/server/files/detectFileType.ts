const signatures: [type: string, start: RegExp][] = [
  ['image/png', /^\x89PNG\r\n\x1a\n/],
  ['image/jpeg', /^\xff\xd8\xff/],
  ['image/gif', /^GIF8[79]a/],
  ['image/webp', /^RIFF....WEBP/s],
  // With a title in front, or at once with the first frame of sound.
  ['audio/mpeg', /^(ID3|\xff[\xf2\xf3\xfa\xfb])/],
]

/** Told from the bytes; what the sender says about them counts nothing. */
export function detectFileType(bytes: Buffer): string | undefined {
  const start = bytes.subarray(0, 16).toString('latin1')
  return signatures.find(([, signature]) => signature.test(start))?.[0]
}
