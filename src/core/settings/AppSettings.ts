import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'

const GROUP = 'AppSettings'

/** Returns undefined if the stored value is not a string. */
const getStringSetting = (key: string): string | undefined => {
  const value = UnifiedSettingService.getSetting(GROUP, key)
  return typeof value === 'string' ? value : undefined
}

export const AppSettings = {
  getSystemLanguage: (): string => getStringSetting('SystemLanguage') ?? 'en',
  setSystemLanguage: (language: string): Promise<void> =>
    UnifiedSettingService.setSetting(GROUP, 'SystemLanguage', language),
  getZoomType: (): string | undefined => getStringSetting('Zoomtype'),
  setZoomType: (zoomType: string): Promise<void> =>
    UnifiedSettingService.setSetting(GROUP, 'Zoomtype', zoomType),
}
