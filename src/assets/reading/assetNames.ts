import { type AssetType, AssetTypes } from '@/core/constants/files/AssetTypes'

/** Returns the asset types that are needed to read a publication. With audio, these include the word times. */
export function getAssetNameContentList(hasAudio: boolean): AssetType[] {
  const types = [AssetTypes.CONTENT, AssetTypes.COVER, AssetTypes.IMAGE]
  return hasAudio ? [...types, AssetTypes.ALIGNMENT] : types
}

/** Returns the asset types that are only needed to listen to a publication. */
export const getAssetNameAudioList = (): AssetType[] => [AssetTypes.AUDIO]

export const getAssetNameList = (hasAudio: boolean): AssetType[] => [
  ...getAssetNameContentList(hasAudio),
  ...(hasAudio ? getAssetNameAudioList() : []),
]
