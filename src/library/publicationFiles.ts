import { AssetSources, type AssetSource } from '@/core/constants/files/AssetSources'
import { AssetTypes, type AssetType } from '@/core/constants/files/AssetTypes'
import type { CoverSize } from '@/core/constants/files/CoverSizes'

interface PublicationFiles {
  getAssetSource(publicationId: string, asset: AssetType): Promise<AssetSource>
  removePublication(publicationId: string): Promise<void>
  removeAll(source: AssetSource, keptPublicationIds?: string[]): Promise<void>
  /** Empty without a cover. */
  buildBookCoverPath(
    publicationId: string,
    covers: Record<string, string> | undefined,
    size: CoverSize,
    source: AssetSource,
  ): Promise<string>
}

/** The files of publications belong to a room above this one; the start hands them over. */
export const publicationFiles: PublicationFiles = {
  getAssetSource: async () => AssetSources.REMOTE,
  async removePublication() {},
  async removeAll() {},
  buildBookCoverPath: async () => '',
}

/** Where the text and the sound of a book lie now. */
export async function locateFiles(
  publicationId: string,
  audio?: boolean,
): Promise<{ assetsSource: AssetSource; isContentDownloaded: boolean; isAudioDownloaded: boolean }> {
  const assetsSource = await publicationFiles.getAssetSource(publicationId, AssetTypes.CONTENT)
  const audioSource = audio && (await publicationFiles.getAssetSource(publicationId, AssetTypes.AUDIO))
  return {
    assetsSource,
    isContentDownloaded: assetsSource === AssetSources.FS,
    isAudioDownloaded: audioSource === AssetSources.FS,
  }
}
