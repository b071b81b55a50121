/** Splits an audio URL into the file name (`fileHash`), its extension, and the id of the publication. */
export function parseAudioLink(url: string): {
  fileHash: string
  publicationId: string
  audioExt: string
} {
  const segments = url
    .replace(/[?#].*$/, '')
    .split('/')
    .filter(Boolean)
  const fileHash = segments.at(-1) ?? ''
  return { fileHash, publicationId: segments.at(-2) ?? '', audioExt: fileHash.split('.').pop() ?? '' }
}
