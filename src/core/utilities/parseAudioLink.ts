/** Returns the file name and extension of an audio URL, and the id of the publication to which the file belongs. */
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
