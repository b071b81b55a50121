/** The file of a sound, and the publication in whose folder it lies. */
export function parseAudioLink(address: string): {
  fileHash: string
  publicationId: string
  audioExt: string
} {
  const segments = address
    .replace(/[?#].*$/, '')
    .split('/')
    .filter(Boolean)
  const fileHash = segments.at(-1) ?? ''
  return { fileHash, publicationId: segments.at(-2) ?? '', audioExt: fileHash.split('.').pop() ?? '' }
}
