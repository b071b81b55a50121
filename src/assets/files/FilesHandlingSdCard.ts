import { FileAssetDriver } from '@/assets/files/FileAssetDriver'
import type { ReadOptions } from '@/assets/files/ReadOptions'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { ContentReadModes } from '@/core/constants/files/ContentReadModes'

/** Every operation throws: only older versions of the application could store files on an SD card. */
export class FilesHandlingSdCard extends FileAssetDriver {
  constructor() {
    super(AssetSources.SD_CARD)
  }

  /** Returns true, so that callers get the errors below, which name the operation and the path. */
  isAvailable(): boolean {
    return true
  }

  override async readFile(path: string, options: ReadOptions): Promise<never> {
    throw new Error(
      options.accessType === ContentReadModes.FULL
        ? `unsupported _readFile from sd card args (fileSourcePath:${path})`
        : `unsupported _readFileByChunk from sd card args (fileSourcePath:${path}, readOptions:${JSON.stringify(options)})`,
    )
  }

  override async writeFile(): Promise<never> {
    throw new Error('unsupported writeFile from sd card')
  }

  override async removeFile(): Promise<never> {
    throw new Error('unsupported removeFile from sd card')
  }
}
