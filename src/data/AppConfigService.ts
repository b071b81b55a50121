import { isPlainObject } from 'es-toolkit'
import { ClientConfig } from '@/core/configuration/ClientConfig'
import type { Brand } from '@/core/constants/application/Brands'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { HttpClient } from '@/data/HttpClient'

export type InstallerLinks = Record<
  'android' | 'ios' | 'electron_win' | 'electron_linux' | 'electron_mac',
  string
>

/** The URLs of the installers of each edition. */
export type ArtifactConfig = Record<Brand, { artifacts: InstallerLinks }>

const CACHE_GROUP = 'localConfig'

const getCachedConfig = <T>(key: string): T | undefined =>
  (UnifiedSettingService.getSetting(CACHE_GROUP, key) as T | null | undefined) ?? undefined

/**
 * Fetches a JSON object and stores it for later starts without a connection. Returns undefined if it cannot be loaded.
 */
async function fetchAndCache<T extends object>(url: string, cacheKey: string): Promise<T | undefined> {
  try {
    const { data } = await HttpClient.get<T>(url)
    if (!isPlainObject(data)) return undefined
    // If the device is full, only this page can use the object.
    await UnifiedSettingService.setSetting(CACHE_GROUP, cacheKey, data).catch(() => undefined)
    return data
  } catch {
    return undefined
  }
}

async function loadParameters(
  fileName: string,
  serverUrl: string,
  application: string,
): Promise<object | undefined> {
  const url = `${serverUrl || '../'}${application.toLowerCase()}/config/product/app/${fileName}`
  return (await fetchAndCache(url, fileName)) ?? getCachedConfig(fileName)
}

export const AppConfigService = {
  /** Returns the configuration of this deployment, which the build contains. */
  loadEnvParams: async (): Promise<ClientConfig> => ClientConfig,
  // The next two functions are only needed by a build without `BuiltInConfiguration`, which loads the other parameters
  // from the server.
  loadSharedParameters: (serverUrl: string, application: string): Promise<object | undefined> =>
    loadParameters('app-shared.json', serverUrl, application),
  loadClientParameters: (serverUrl: string, application: string): Promise<object | undefined> =>
    loadParameters('app-client.json', serverUrl, application),
  /**
   * Returns undefined if the request fails. The caller then keeps the value of `getCachedArtifactConfig`, with which
   * `ContextState` starts.
   */
  loadArtifactUrlConfig: (url: string): Promise<ArtifactConfig | undefined> =>
    fetchAndCache<ArtifactConfig>(url, 'ArtifactConfig'),
  getCachedArtifactConfig: (): ArtifactConfig | undefined => getCachedConfig('ArtifactConfig'),
}
