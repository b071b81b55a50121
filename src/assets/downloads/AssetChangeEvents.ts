import type { AssetInfo } from '@/assets/publication/AssetInfo'
import type { AssetType } from '@/core/constants/files/AssetTypes'

/** Changes to the files of a publication on this device. */
export const AssetChangeEvents = {
  /** A file has been downloaded. */
  DOWNLOAD: 'download',
  /** All files of an asset type have been downloaded. */
  ASSET_DOWNLOADED: 'assetDownloaded',
  /** The download of an asset type was cancelled. Its files are deleted next. */
  ASSET_CANCELED: 'assetCanceled',
  /** The files of some asset types have been deleted. */
  ASSETS_REMOVED: 'assetsRemoved',
  UPDATED: 'updated',
  /** The download of the publication was cancelled. REMOVE follows when its files have been deleted. */
  CANCEL: 'cancel',
  ERROR: 'error',
  /** All files of the publication have been deleted. */
  REMOVE: 'remove',
} as const

export type AssetChangeEvent = (typeof AssetChangeEvents)[keyof typeof AssetChangeEvents]

/** The data of an event. Listeners also receive the `AssetInfo` of the publication. */
export interface AssetChange {
  /** Size of the downloaded file in bytes. */
  size?: number
  /** Number of the publication's files on the device. */
  progress?: number
  assetName?: AssetType
  /** The type, code and message of a failure are only set for the event ERROR. */
  type?: string
  code?: number
  message?: string
}

export type AssetChangePayload = AssetChange & Partial<AssetInfo>
export type AssetChangeListener = (payload: AssetChangePayload, event: AssetChangeEvent) => void
