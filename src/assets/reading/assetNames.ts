import { type AssetType, AssetTypes } from '@/core/constants/files/AssetTypes'

/** What is needed to read a publication. */
export function getAssetNameContentList(hasAudio: boolean): AssetType[] {
  const types = [AssetTypes.CONTENT, AssetTypes.COVER, AssetTypes.IMAGE]
  return hasAudio ? [...types, AssetTypes.ALIGNMENT] : types
}

/** What is needed to hear it. */
export const getAssetNameAudioList = (): AssetType[] => [AssetTypes.AUDIO]

export const getAssetNameList = (hasAudio: boolean): AssetType[] => [
  ...getAssetNameContentList(hasAudio),
  ...(hasAudio ? getAssetNameAudioList() : []),
]
