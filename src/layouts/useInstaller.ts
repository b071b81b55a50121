import { computed, type ComputedRef } from 'vue'
import type { IconName } from '@/controls/icons/icons'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/store'
import type { InstallerLinks } from '@/data/AppConfigService'

interface Installer {
  iconName: IconName
  url: string
}

interface InstallerSource {
  iconName: IconName
  artifact: keyof InstallerLinks
  /** In production, phones install the application from this store, not from the URL in `artifact`. */
  appStore?: 'ios' | 'android'
}

/** Where to get the application, by the name of the operating system in lower case. */
const sources: Record<string, InstallerSource> = {
  linux: { iconName: 'ico-portal-lin', artifact: 'electron_linux' },
  osx: { iconName: 'ico-portal-ios', artifact: 'electron_mac' },
  windows: { iconName: 'ico-portal-win', artifact: 'electron_win' },
  android: { iconName: 'ico-portal-and', artifact: 'android', appStore: 'android' },
  ios: { iconName: 'ico-portal-ios', artifact: 'ios', appStore: 'ios' },
}

const logger = getLogger('Installer')

/** Returns the icon and URL for installing the application on the user's operating system, if that is possible. */
export function useInstaller(): ComputedRef<Installer | undefined> {
  const { getters } = useAppStore()
  const platform = getters['ContextStore/getPlatform']
  const source = sources[platform.toLowerCase()]
  if (!source) logger.error(`No artifact url details provided for ${platform} OS`)

  return computed(() => {
    if (!source) return undefined
    const { iconName, artifact, appStore } = source
    const brand = getters['ContextStore/brand']
    const artifacts = brand && getters['ContextStore/getArtifactUrlConfig']?.[brand]?.artifacts
    const url =
      appStore && getters['ContextStore/isProd']
        ? getters['ContextStore/getAppStoreLinks'][appStore]
        : artifacts && artifacts[artifact]
    return url ? { iconName, url } : undefined
  })
}
