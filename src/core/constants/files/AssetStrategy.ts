/** Whether publications are read only from the server, or also from the device. */
export const AssetStrategy = {
  REMOTE_SOURCE: 'remoteSource',
  OFFLINE_SOURCE: 'offlineSource',
} as const

export type AssetStrategyName = (typeof AssetStrategy)[keyof typeof AssetStrategy]
