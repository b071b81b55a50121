/** What the reading code calls the files of a publication; they are stored under other names. */
export const AssetFileNames = {
  fileMapName: 'publication.json',
  contentsTable: 'libraryManifest.json',
  contentIndexName: 'index.json',
  contentFileName: 'content.html',
  bookMeta: 'meta.json',
  alignmentMap: 'offsetMap.json',
  alignmentFileName: 'alignment.dat',
  pauseMapFileName: 'pauseAfter.json',
} as const
