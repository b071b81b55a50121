import type { PublicationTrackingItem } from '@/assets/publication/PublicationTrackingItem'
import type { PublicationTrackingItemView } from '@/assets/publication/PublicationTrackingItemView'
import { getAssetNameContentList } from '@/assets/reading/assetNames'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { type AssetType, AssetTypes } from '@/core/constants/files/AssetTypes'

export function createTrackingItemView(item: PublicationTrackingItem): PublicationTrackingItemView {
  const hasAudio = item.isAudioPublication
  const isDownloaded = (type: AssetType): boolean =>
    item.isAssetAvailable(type, AssetSources.FS) || item.isAssetAvailable(type, AssetSources.SD_CARD)
  return {
    id: item.id,
    isContentDownloaded: getAssetNameContentList(hasAudio).every(isDownloaded),
    isAudioDownloaded: hasAudio && isDownloaded(AssetTypes.AUDIO),
    isAudioOnSDCard: hasAudio && item.isAssetAvailable(AssetTypes.AUDIO, AssetSources.SD_CARD),
    outdatedData: item.updateInfo.hasUpdates,
    isStartedDownload: false,
    progress: item.progress,
    totalFiles: item.mapper.getAssetInfo().totalFiles,
    hasAudio,
  }
}
