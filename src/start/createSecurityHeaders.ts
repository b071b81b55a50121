import { createHash } from 'node:crypto'
import type { Deployment } from './deploymentPlugin.ts'

/** What the application loads from each provider if the deployment has an account there. */
const providerSources = {
  analytics: {
    'script-src': ['https://www.googletagmanager.com'],
    'connect-src': [
      'https://www.googletagmanager.com',
      'https://*.google-analytics.com',
      'https://*.analytics.google.com',
    ],
    'img-src': ['https://www.googletagmanager.com', 'https://*.google-analytics.com'],
  },
  google: {
    'script-src': ['https://accounts.google.com/gsi/client'],
    'style-src': ['https://accounts.google.com/gsi/style'],
    'connect-src': ['https://accounts.google.com/gsi/'],
    'frame-src': ['https://accounts.google.com/gsi/'],
  },
  apple: {
    'script-src': ['https://appleid.cdn-apple.com'],
    'connect-src': ['https://appleid.apple.com'],
    'frame-src': ['https://appleid.apple.com'],
  },
}

/** Leaves out relative URLs, because the application's own server is always allowed. */
const getOrigins = (urls: string[]): string[] =>
  urls.filter((url) => /^https?:/.test(url)).map((url) => new URL(url).origin)

/** Returns the hashes of the inline scripts. Scripts with attributes are loaded from files, which need no hash. */
const getScriptHashes = (page: string): string[] =>
  [...page.matchAll(/<script>(.*?)<\/script>/gs)].map(
    ([, script = '']) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`,
  )

/**
 * Creates the HTTP headers that say from where the application may load files, and which websites may show it in a
 * frame.
 *
 * @param page the content of index.html after the build
 */
export function createSecurityHeaders(page: string, deployment: Deployment): Record<string, string> {
  const { serverUrl, agent, artifactUrl, supportPopup, editions, brand } = deployment
  const { siteUrl, analyticsReportUrl } = editions[brand as keyof typeof editions]
  const servers = getOrigins([serverUrl, agent.url, artifactUrl])
  /** The other websites of the deployment, which may show the application in a frame. */
  const websites = getOrigins([
    siteUrl,
    deployment.portalPageUrl,
    deployment.clientReaderUrl,
    deployment.clientEditorUrl,
    deployment.clientBlogUrl,
    deployment.clientCoursesUrl,
    deployment.yrnUrl,
  ])
  // An id is empty if the deployment has no account with the provider.
  const usedProviders = [
    deployment.googleAnalyitics.googleID && providerSources.analytics,
    deployment.oneTapSignIn.clientId && providerSources.google,
    deployment.appleWebClientId && providerSources.apple,
  ].filter((provider) => typeof provider === 'object')
  const sources: Record<string, string[]> = {
    'default-src': ["'self'"],
    'script-src': ["'self'", ...getScriptHashes(page)],
    // index.html contains a <style> element, and Vuetify adds one with the colours of its theme.
    'style-src': ["'self'", "'unsafe-inline'"],
    'connect-src': ["'self'", 'blob:', 'data:', ...servers],
    'img-src': ["'self'", 'blob:', 'data:', ...servers],
    'media-src': ["'self'", 'blob:', 'data:', ...servers],
    'font-src': ["'self'", 'data:', ...servers],
    'frame-src': ["'self'", ...getOrigins([supportPopup.supportPopupLink, analyticsReportUrl])],
    'frame-ancestors': ["'self'", ...websites],
    'object-src': ["'none'"],
    'base-uri': ["'self'"],
    'form-action': ["'self'"],
  }
  for (const provider of usedProviders) {
    for (const [name, urls] of Object.entries(provider)) sources[name]?.push(...urls)
  }
  const policy = Object.entries(sources).map(([name, allowed]) => [name, ...new Set(allowed)].join(' '))
  return {
    'Content-Security-Policy': policy.join('; '),
    'Referrer-Policy': 'strict-origin-when-cross-origin',
    'X-Content-Type-Options': 'nosniff',
  }
}
