import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'

const GROUP = 'AppSettings'

const getTextSetting = (key: string): string | undefined => {
  const value = UnifiedSettingService.getSetting(GROUP, key)
  return typeof value === 'string' ? value : undefined
}

export const AppSettings = {
  getSystemLanguage: (): string => getTextSetting('SystemLanguage') ?? 'en',
  setSystemLanguage: (language: string): Promise<void> =>
    UnifiedSettingService.setSetting(GROUP, 'SystemLanguage', language),
  getZoomType: (): string | undefined => getTextSetting('Zoomtype'),
  setZoomType: (zoomType: string): Promise<void> =>
    UnifiedSettingService.setSetting(GROUP, 'Zoomtype', zoomType),
}
