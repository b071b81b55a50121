/**
 * The names by which the code refers to the files of a publication. The file map says under which names they are
 * stored.
 */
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
