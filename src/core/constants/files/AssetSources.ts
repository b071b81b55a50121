/** Where the files of a publication are stored. */
export const AssetSources = {
  /** The server. */
  REMOTE: 'remote',
  /** The file system of the device, with the downloaded publications. */
  FS: 'fs',
  /** Its folder for temporary files. */
  FS_TEMP: 'fsTemp',
  /** Only older versions of the application could store files on an SD card. */
  SD_CARD: 'sdCard',
  /** The files that are part of the phone or desktop application. */
  PACKAGE: 'package',
  /** The user's documents on the device, from which the files of compilations are built. */
  LOCAL_DB: 'localDb',
} as const

export type AssetSource = (typeof AssetSources)[keyof typeof AssetSources]
