/** Where the files of a publication are stored. */
export const AssetSources = {
  REMOTE: 'remote',
  FS: 'fs',
  FS_TEMP: 'fsTemp',
  SD_CARD: 'sdCard',
  PACKAGE: 'package',
  LOCAL_DB: 'localDb',
} as const

export type AssetSource = (typeof AssetSources)[keyof typeof AssetSources]
