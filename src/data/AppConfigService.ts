import { isPlainObject } from 'es-toolkit'
import { ClientConfig } from '@/core/configuration/ClientConfig'
import { Brands, type Brand } from '@/core/constants/application/Brands'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { HttpClient } from '@/data/HttpClient'

export type InstallerLinks = Record<
  'android' | 'ios' | 'electron_win' | 'electron_linux' | 'electron_mac',
  string
>

/** Where the installers of each edition can be downloaded. */
export type ArtifactConfig = Record<Brand, { artifacts: InstallerLinks }>

const CACHE_GROUP = 'localConfig'

const getCached = <T>(key: string): T | undefined =>
  (UnifiedSettingService.getSetting(CACHE_GROUP, key) as T | null | undefined) ?? undefined

/** The document at the address, or its last good copy while the server cannot give it. */
async function loadDocument<T extends object>(url: string, cacheKey: string): Promise<T | undefined> {
  try {
    const { data } = await HttpClient.get<T>(url)
    if (!isPlainObject(data)) throw new TypeError(`${url} holds no record`)
    await UnifiedSettingService.setSetting(CACHE_GROUP, cacheKey, data)
    return data
  } catch {
    return getCached<T>(cacheKey)
  }
}

function loadParameters(
  fileName: string,
  serverUrl: string,
  application: string,
): Promise<object | undefined> {
  return loadDocument(
    `${serverUrl || '../'}${application.toLowerCase()}/config/product/app/${fileName}`,
    fileName,
  )
}

function noInstallers(): { artifacts: InstallerLinks } {
  return { artifacts: { android: '', ios: '', electron_win: '', electron_linux: '', electron_mac: '' } }
}

export const AppConfigService = {
  loadEnvParams: async (): Promise<ClientConfig> => ClientConfig,
  loadSharedParameters: (serverUrl: string, application: string): Promise<object | undefined> =>
    loadParameters('app-shared.json', serverUrl, application),
  loadClientParameters: (serverUrl: string, application: string): Promise<object | undefined> =>
    loadParameters('app-client.json', serverUrl, application),
  /** An empty document is never kept: the next start asks again. */
  loadArtifactUrlConfig: async (url: string): Promise<ArtifactConfig> =>
    (await loadDocument<ArtifactConfig>(url, 'ArtifactConfig')) ?? {
      [Brands.QOR]: noInstallers(),
      [Brands.VORLA]: noInstallers(),
    },
  getCachedArtifactConfig: (): ArtifactConfig | undefined => getCached('ArtifactConfig'),
}
