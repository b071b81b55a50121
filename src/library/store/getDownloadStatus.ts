import { AssetsManager } from '@/assets/AssetsManager'
import { AssetSources, type AssetSource } from '@/core/constants/files/AssetSources'
import { AssetTypes } from '@/core/constants/files/AssetTypes'

/** Returns whether the text and the audio of a book are on the device. */
export async function getDownloadStatus(
  publicationId: string,
  audio?: boolean,
): Promise<{ assetsSource: AssetSource; isContentDownloaded: boolean; isAudioDownloaded: boolean }> {
  const assetsSource = await AssetsManager.getAssetSource(publicationId, AssetTypes.CONTENT)
  const audioSource = audio && (await AssetsManager.getAssetSource(publicationId, AssetTypes.AUDIO))
  return {
    assetsSource,
    isContentDownloaded: assetsSource === AssetSources.FS,
    isAudioDownloaded: audioSource === AssetSources.FS,
  }
}
