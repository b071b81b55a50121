import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import type { Context } from '@/core/configuration/Context'

export const createContextForTest = (): Context => ({
  parameters: BuiltInConfiguration,
  serverUrl: '/',
  downloadUrl: '/',
  mode: 'reader',
  systemLanguage: 'en',
  assetStretagy: 'offlineSource',
  initErrors: [],
})
