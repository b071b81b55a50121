import type { AssetInfo } from '@/assets/publication/AssetInfo'
import type { AssetType } from '@/core/constants/files/AssetTypes'

/** What happens to the files of a publication on this device. */
export const AssetChangeEvents = {
  /** A file more is there. */
  DOWNLOAD: 'download',
  ASSET_DOWNLOADED: 'assetDownloaded',
  ASSET_CANCELED: 'assetCanceled',
  ASSETS_REMOVED: 'assetsRemoved',
  UPDATED: 'updated',
  CANCEL: 'cancel',
  ERROR: 'error',
  REMOVE: 'remove',
} as const

export type AssetChangeEvent = (typeof AssetChangeEvents)[keyof typeof AssetChangeEvents]

/** What an event tells beside the facts of the publication. */
export interface AssetChange {
  /** Of the file that has come, in bytes. */
  size?: number
  /** How many files lie on the device. */
  progress?: number
  assetName?: AssetType
  /** Of a failure. */
  type?: string
  code?: number
  message?: string
}

export type AssetChangePayload = AssetChange & Partial<AssetInfo>
export type AssetChangeListener = (payload: AssetChangePayload, event: AssetChangeEvent) => void
