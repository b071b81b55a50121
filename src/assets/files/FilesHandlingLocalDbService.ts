import type { FileMapFile, StoredFile } from '@/assets/publication/FileMap'
import { CompilationItemTypes } from '@/core/constants/materials/CompilationItemTypes'
import { AssetFileNames } from '@/core/constants/files/AssetFileNames'
import { getLogger } from '@/core/logging/Logger'
import { parseAudioLink } from '@/core/utilities/parseAudioLink'
import { hasNarration } from '@/data/documents/countCompilation'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { readCompilation, readCompilationItems } from '@/data/readCompilation'

interface Records {
  compilation: CompilationDocument
  selections: CompilationItemDocument[]
}

const { contentFileName, bookMeta, alignmentFileName } = AssetFileNames
const textFiles = [contentFileName, bookMeta, alignmentFileName]

const logger = getLogger('FilesHandlingLocalDbService')

const createDate = (time?: number): string =>
  new Date(time ?? 0).toISOString().slice(0, 'YYYY-MM-DDTHH:MM'.length).replace('T', ' ')

const isVoiced = (item: CompilationItemDocument): item is CompilationItemDocument & { audio: string } =>
  item.type !== CompilationItemTypes.SECTION && typeof item.audio === 'string' && item.audio !== ''

/** Items have no names of their own: their places count, sections included. */
const findVoiced = ({ selections }: Records) =>
  selections.flatMap((item, index) => (isVoiced(item) ? [{ item, paraId: `para_${index + 1}` }] : []))

/** The sound stays in the folder of the book from which the excerpt was cut. */
function createSoundEntry({
  item,
  paraId,
}: ReturnType<typeof findVoiced>[number]): [name: string, file: StoredFile][] {
  const { fileHash, publicationId, audioExt } = parseAudioLink(item.audio)
  if (fileHash.includes('.')) {
    return [[`${paraId}.${audioExt}`, { fileHash, externalPublicationId: publicationId }]]
  }
  logger.error(`Fround invalid audio file name in compilation ${fileHash} in link ${item.audio}`)
  return []
}

const createStoredName = ({ compilation }: Records, name: string): string => `${compilation._rev}__${name}`

function createFileMap(records: Records): FileMapFile {
  const sounds = findVoiced(records).flatMap(createSoundEntry)
  const texts = textFiles.map((name) => [name, createStoredName(records, name)])
  return {
    map: Object.fromEntries([...texts, ...sounds]),
    assets: {
      audio: sounds.map(([name]) => name),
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
    date: createDate(records.compilation.modifiedAt),
  }
}

const createContentTable = (records: Records): object => ({
  date: createDate(records.compilation.modifiedAt),
  files: textFiles.map((name) => createStoredName(records, name)),
  size: 0,
  version: records.compilation._rev,
})

async function readRecords(id: string): Promise<Records> {
  const compilation = await readCompilation(id)
  return { compilation, selections: await readCompilationItems(compilation.items) }
}

const running = new Map<string, Promise<Records>>()
/** Of the compilation that was read last. */
let latest: Records | undefined

/**
 * File map and contents table are read side by side, and have to fit together. So do text and sound: whoever
 * asks for a file of the revision that was read last gets it from the same records.
 */
function findRecords(id: string, revision?: string): Promise<Records> {
  const { compilation } = latest ?? {}
  if (latest && revision && compilation?._id === id && compilation._rev === revision) {
    return Promise.resolve(latest)
  }
  const reading =
    running.get(id) ??
    readRecords(id)
      .then((records) => (latest = records))
      .finally(() => running.delete(id))
  running.set(id, reading)
  return reading
}

const from =
  <T>(build: (records: Records) => T) =>
  async (compilationId: string, revision?: string): Promise<T> =>
    build(await findRecords(compilationId, revision))

/** The files of a compilation, which has none: they are built from its records. */
export const FilesHandlingLocalDbService = {
  generatePublicationJSON: from(createFileMap),
  generateLibraryManifestJSON: from(createContentTable),
  readContent: from(({ selections }) => selections),
  readAlignment: from((records) =>
    findVoiced(records).map(({ item: { alignment }, paraId }) => ({ alignment, paraId })),
  ),
  readMeta: from(({ compilation, selections }) => ({ ...compilation, audio: selections.some(hasNarration) })),
}
