export const AssetTypes = {
  AUDIO: 'audio',
  ALIGNMENT: 'alignment',
  CONTENT: 'content',
  COVER: 'cover',
  IMAGE: 'image',
} as const

export type AssetType = (typeof AssetTypes)[keyof typeof AssetTypes]
