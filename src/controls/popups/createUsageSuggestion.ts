import type { Configuration } from '@/core/configuration/BuiltInConfiguration'
import { ClientNodeContext } from '@/platform/ClientNodeContext'
import type { UsageSuggestion } from '@/platform/openUnsupportedBrowserPopup'

/** Describes where the user can get a supported browser or the application, for the "unsupported browser" popup. */
export function createUsageSuggestion(
  parameters: Configuration,
  artifactsUrls: UsageSuggestion['artifactsUrls'] = {},
): UsageSuggestion {
  const { brand, brandName, isProd, iosStoreUrl, androidStoreUrl, portalPageUrl } = parameters
  return {
    isProd,
    browserName: ClientNodeContext.userAgentParams.browser.name ?? '',
    brandName,
    customClass: `${brand.toLowerCase()}-icon`,
    os: ClientNodeContext.os,
    artifactsUrls,
    storeLink: { ios: iosStoreUrl, android: androidStoreUrl },
    portalPageUrl,
  }
}
