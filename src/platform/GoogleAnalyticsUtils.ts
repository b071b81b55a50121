import type { Context } from '@/core/configuration/Context'

export const GoogleAnalyticsUtils = {
  async init(_context: Context): Promise<void> {},
}
