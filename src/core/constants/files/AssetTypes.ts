/** The types of a publication's files. Each type is downloaded separately. */
export const AssetTypes = {
  AUDIO: 'audio',
  /** The word times. */
  ALIGNMENT: 'alignment',
  /** The text, with its index and description. */
  CONTENT: 'content',
  COVER: 'cover',
  IMAGE: 'image',
} as const

export type AssetType = (typeof AssetTypes)[keyof typeof AssetTypes]
