import type { Configuration } from '@/core/configuration/BuiltInConfiguration'
import type { AppMode } from '@/core/constants/application/AppModes'
import type { AssetStrategyName } from '@/core/constants/files/AssetStrategy'

/** The data that services receive in `init` when the application starts. */
export interface Context {
  parameters: Configuration
  /** Ends with "/", like `downloadUrl`. */
  serverUrl: string
  downloadUrl: string
  mode: AppMode
  systemLanguage: string
  /** Whether publications are also read from the device. */
  assetStretagy: AssetStrategyName
  /** Why the files on the device could not be opened. */
  initErrors: { code?: number }[]
}
