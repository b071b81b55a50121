const signatures: [type: string, start: RegExp][] = [
  ['image/png', /^\x89PNG\r\n\x1a\n/],
  ['image/jpeg', /^\xff\xd8\xff/],
  ['image/gif', /^GIF8[79]a/],
  ['image/webp', /^RIFF....WEBP/s],
  // An MP3 file starts with its ID3 tags or with the first audio frame.
  ['audio/mpeg', /^(ID3|\xff[\xf2\xf3\xfa\xfb])/],
]

/** Detects the type of an uploaded file from its first bytes. The type that the client has sent may be wrong. */
export function detectFileType(bytes: Buffer): string | undefined {
  const start = bytes.subarray(0, 16).toString('latin1')
  return signatures.find(([, signature]) => signature.test(start))?.[0]
}
