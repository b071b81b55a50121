import type { FileMapFile, StoredFile } from '@/assets/publication/FileMap'
import { CompilationItemTypes } from '@/core/constants/materials/CompilationItemTypes'
import { AssetFileNames } from '@/core/constants/files/AssetFileNames'
import { getLogger } from '@/core/logging/Logger'
import { parseAudioLink } from '@/core/utilities/parseAudioLink'
import { hasNarration } from '@/data/documents/summarizeCompilation'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { loadCompilation, loadCompilationItems } from '@/data/loadCompilation'

interface CompilationRecords {
  compilation: CompilationDocument
  /** Excerpts, and the sections into which they are divided. */
  items: CompilationItemDocument[]
}

const { contentFileName, bookMeta, alignmentFileName } = AssetFileNames
const textFiles = [contentFileName, bookMeta, alignmentFileName]

const logger = getLogger('FilesHandlingLocalDbService')

const formatDate = (time?: number): string =>
  new Date(time ?? 0).toISOString().slice(0, 'YYYY-MM-DDTHH:MM'.length).replace('T', ' ')

const hasAudioLink = (item: CompilationItemDocument): item is CompilationItemDocument & { audio: string } =>
  item.type !== CompilationItemTypes.SECTION && typeof item.audio === 'string' && item.audio !== ''

/**
 * Returns the excerpts with audio, each with its paragraph id. The number in the id is the position in the compilation,
 * where sections count too.
 */
const listItemsWithAudio = ({ items }: CompilationRecords) =>
  items.flatMap((item, index) => (hasAudioLink(item) ? [{ item, paraId: `para_${index + 1}` }] : []))

/**
 * Creates the file map entry for the audio file of an excerpt, which is stored in the folder of its book. Returns an
 * empty list if the link is invalid.
 */
function createAudioEntries({
  item,
  paraId,
}: ReturnType<typeof listItemsWithAudio>[number]): [name: string, file: StoredFile][] {
  // `fileHash` is the whole name of the file, so a valid one also contains the extension.
  const { fileHash, publicationId, audioExt } = parseAudioLink(item.audio)
  if (fileHash.includes('.')) {
    return [[`${paraId}.${audioExt}`, { fileHash, externalPublicationId: publicationId }]]
  }
  logger.error(`Fround invalid audio file name in compilation ${fileHash} in link ${item.audio}`)
  return []
}

const createStoredName = ({ compilation }: CompilationRecords, name: string): string =>
  `${compilation._rev}__${name}`

function createFileMap(records: CompilationRecords): FileMapFile {
  const audioEntries = listItemsWithAudio(records).flatMap(createAudioEntries)
  const textEntries = textFiles.map((name) => [name, createStoredName(records, name)])
  return {
    map: Object.fromEntries([...textEntries, ...audioEntries]),
    assets: {
      audio: audioEntries.map(([name]) => name),
      alignment: [alignmentFileName],
      content: [contentFileName, bookMeta],
      cover: [],
      image: [],
    },
    type: 'Compilation',
    bookSize: 0,
    mediaSize: 0,
    version: records.compilation._rev,
    generation: 1,
    date: formatDate(records.compilation.modifiedAt),
  }
}

const createContentTable = (records: CompilationRecords): object => ({
  date: formatDate(records.compilation.modifiedAt),
  files: textFiles.map((name) => createStoredName(records, name)),
  size: 0,
  version: records.compilation._rev,
})

async function loadRecords(id: string): Promise<CompilationRecords> {
  const compilation = await loadCompilation(id)
  return { compilation, items: await loadCompilationItems(compilation.items) }
}

const pendingReads = new Map<string, Promise<CompilationRecords>>()
/** Records of the compilation that was read last. */
let latestRecords: CompilationRecords | undefined

/**
 * Returns the records of a compilation. The files of a revision refer to each other, so they must be built from the
 * same records: simultaneous reads share one request, and the revision that was read last is not requested again.
 */
function getOrLoadRecords(id: string, revision?: string): Promise<CompilationRecords> {
  const { compilation } = latestRecords ?? {}
  if (latestRecords && revision && compilation?._id === id && compilation._rev === revision) {
    return Promise.resolve(latestRecords)
  }
  const reading =
    pendingReads.get(id) ??
    loadRecords(id)
      .then((records) => (latestRecords = records))
      .finally(() => pendingReads.delete(id))
  pendingReads.set(id, reading)
  return reading
}

/** Returns a function that loads the records of a compilation and builds a file from them. */
const createFileBuilder =
  <T>(build: (records: CompilationRecords) => T) =>
  async (compilationId: string, revision?: string): Promise<T> =>
    build(await getOrLoadRecords(compilationId, revision))

/** Builds the files of a compilation from its records. They have the same form as those of a published book. */
export const FilesHandlingLocalDbService = {
  generatePublicationJSON: createFileBuilder(createFileMap),
  generateLibraryManifestJSON: createFileBuilder(createContentTable),
  /** Despite its name "content.html", this file contains JSON. */
  readContent: createFileBuilder(({ items }) => items),
  readAlignment: createFileBuilder((records) =>
    listItemsWithAudio(records).map(({ item: { alignment }, paraId }) => ({ alignment, paraId })),
  ),
  readMeta: createFileBuilder(({ compilation, items }) => ({
    ...compilation,
    audio: items.some(hasNarration),
  })),
}
