import { FileAssetDriver } from '@/assets/files/FileAssetDriver'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { FileErrorCodes } from '@/core/constants/files/FileErrorCodes'

/** The files of a compilation, built from its records. */
export class FilesHandlingLocalDb extends FileAssetDriver {
  constructor() {
    super(AssetSources.LOCAL_DB)
  }

  isAvailable(): boolean {
    return true
  }

  override createFileSourcePath(): never {
    throw new Error('Need implement createFileSourcePath for FilesHandlingLocalDb')
  }

  override async readFile(path: string): Promise<never> {
    throw Object.assign(new Error(`No records of ${path}`), { code: FileErrorCodes.MISSING_FILE_CODE })
  }
}
