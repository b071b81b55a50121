import { FileAssetDriver } from '@/assets/files/FileAssetDriver'
import { FilesHandlingLocalDbService } from '@/assets/files/FilesHandlingLocalDbService'
import { type FileContents, parseFileData } from '@/assets/files/parseFileData'
import type { ReadOptions } from '@/assets/files/ReadOptions'
import { AssetFileNames } from '@/core/constants/files/AssetFileNames'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { ContentReadModes } from '@/core/constants/files/ContentReadModes'
import type { ReadEncoding } from '@/core/constants/files/ReadEncodings'
import { getLogger } from '@/core/logging/Logger'

type BuildFile = (compilationId: string, revision?: string) => Promise<unknown>

const logger = getLogger('FilesHandlingLocalDb')

const fileBuilders = new Map<string, BuildFile>([
  [AssetFileNames.fileMapName, FilesHandlingLocalDbService.generatePublicationJSON],
  [AssetFileNames.contentsTable, FilesHandlingLocalDbService.generateLibraryManifestJSON],
  [AssetFileNames.contentFileName, FilesHandlingLocalDbService.readContent],
  [AssetFileNames.bookMeta, FilesHandlingLocalDbService.readMeta],
  [AssetFileNames.alignmentFileName, FilesHandlingLocalDbService.readAlignment],
])

/**
 * Provides the files of compilations, which are built from database records. If the device has no database, the server
 * sends the records.
 */
export class FilesHandlingLocalDb extends FileAssetDriver {
  constructor() {
    super(AssetSources.LOCAL_DB)
  }

  isAvailable(): boolean {
    return true
  }

  /** Not supported, because these files have no URL. */
  override createFileSourcePath(): never {
    throw new Error('Need implement createFileSourcePath for FilesHandlingLocalDb')
  }

  override async readFile<Encoding extends ReadEncoding>(
    path: string,
    { accessType, encoding }: ReadOptions<Encoding>,
  ): Promise<FileContents[Encoding]> {
    // Byte ranges are not supported, because these files are always built as a whole.
    if (accessType === ContentReadModes.CHUNKED) return undefined as unknown as FileContents[Encoding]
    const [compilationId = '', storedName = ''] = path.replace(/\?.*$/, '').split('/')
    // The stored name is "<revision>__content.html" or just "publication.json".
    const [, revision, name = ''] = /^(?:(.*)__)?(.*)$/.exec(storedName) ?? []
    const build = fileBuilders.get(name)
    // No error is thrown here, because `parseFileData` throws one when it gets no data.
    if (!build) logger.error(`unsupported file ${path}`)
    return parseFileData(await build?.(compilationId, revision), encoding)
  }
}
