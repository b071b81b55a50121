import type { Context } from '@/core/configuration/Context'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { AssetType } from '@/core/constants/files/AssetTypes'
import { coverPixels, type CoverSize } from '@/core/constants/files/CoverSizes'
import type { BookMetaFile } from '@/library/records/PublicationMeta'
import type { AlignmentIndexFile, ByteRange, ContentIndexFile, PauseMap } from '@/assets/PublicationFiles'

/** From the names of a publication's cover files to their stored files. */
export type CoverMap = Record<string, string>

/** What lies of a publication on this device. */
export interface PublicationTrackingItemView {
  id: string
  isContentDownloaded: boolean
  isAudioDownloaded: boolean
  isAudioOnSDCard: boolean
  /** 0 when the files on the device are the newest. */
  outdatedData: number
  isStartedDownload: boolean
  progress: number
  totalFiles: number
  hasAudio: boolean
}

let filesUrl = ''

const refuse = async (operation: string): Promise<never> => {
  throw new Error(`need implement ${operation}`)
}

export const AssetsManager = {
  setRunId(_runId: string): void {},
  async resumeDownloadIfNeeded(): Promise<void> {},
  async init({ downloadUrl }: Context): Promise<{ errors: Context['initErrors'] }> {
    filesUrl = `${downloadUrl}files/`
    return { errors: [] }
  },
  async buildBookCoverPath(
    publicationId: string,
    covers: CoverMap | undefined,
    size: CoverSize,
    _source: AssetSource,
    { fileFormat = '.webp' } = {},
  ): Promise<string> {
    return covers ? `${filesUrl}${publicationId}/${covers[`cover_${coverPixels[size]}${fileFormat}`]}` : ''
  },
  initBookAssets: (_publicationId: string, _forced?: boolean): Promise<unknown> => refuse('initBookAssets'),
  readBookMetaFile: (_publicationId: string): Promise<BookMetaFile> => refuse('readBookMetaFile'),
  readContentIndexes: (_publicationId: string): Promise<ContentIndexFile> => refuse('readContentIndexes'),
  bookContentByChunk: (_publicationId: string, _range: ByteRange): Promise<ArrayBuffer> =>
    refuse('bookContentByChunk'),
  bookAlignmentByChunk: (_publicationId: string, _range: ByteRange): Promise<ArrayBuffer> =>
    refuse('bookAlignmentByChunk'),
  readAlignmentIndex: (_publicationId: string): Promise<AlignmentIndexFile> => refuse('readAlignmentIndex'),
  readerPauseMapFile: (_publicationId: string): Promise<PauseMap> => refuse('readerPauseMapFile'),
  readAudioFile: (_publicationId: string, _paraId: string): Promise<Blob> => refuse('readAudioFile'),
  getFileSourcePath: (_publicationId: string, _name: string, _type: AssetType): Promise<string> =>
    refuse('getFileSourcePath'),
  getAudioSourcePath: (_publicationId: string, _paraId: string): Promise<string> =>
    refuse('getAudioSourcePath'),
  getCoverPath: (_publicationId: string, _size: CoverSize): Promise<string> => refuse('getCoverPath'),
  getPublicationTrackingItemView: (_publicationId: string): Promise<PublicationTrackingItemView> =>
    refuse('getPublicationTrackingItemView'),
  updatePublication: (_publicationId: string, _excludedAssets?: AssetType[]): Promise<unknown> =>
    refuse('updatePublication'),
}
