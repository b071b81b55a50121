import { createHash } from 'node:crypto'
import type { Deployment } from './deploymentPlugin.ts'

/** What the pages load of a provider, once the deployment names its account there. */
const providers = {
  analytics: {
    'script-src': ['https://www.googletagmanager.com'],
    'connect-src': [
      'https://www.googletagmanager.com',
      'https://*.google-analytics.com',
      'https://*.analytics.google.com',
    ],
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

/** Those that lie on the pages' own server are allowed already. */
const originsOf = (addresses: string[]): string[] =>
  addresses.filter((address) => /^https?:/.test(address)).map((address) => new URL(address).origin)

/** Of the scripts that stand in the page itself; data for search engines is none. */
const hashesOf = (page: string): string[] =>
  [...page.matchAll(/<script>(.*?)<\/script>/gs)].map(
    ([, script = '']) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`,
  )

/** The headers that a built host page works with; any server may send them with it. */
export function createSecurityHeaders(page: string, deployment: Deployment): Record<string, string> {
  const { serverUrl, agent, artifactUrl, supportPopup, editions, brand } = deployment
  const { siteUrl, analyticsReportUrl } = editions[brand as keyof typeof editions]
  const server = originsOf([serverUrl, agent.url, artifactUrl])
  // Those of the same deployment show books inside their own pages.
  const sites = originsOf([
    siteUrl,
    deployment.portalPageUrl,
    deployment.clientReaderUrl,
    deployment.clientEditorUrl,
    deployment.clientBlogUrl,
    deployment.clientCoursesUrl,
    deployment.yrnUrl,
  ])
  const chosen = [
    deployment.googleAnalyitics.googleID && providers.analytics,
    deployment.oneTapSignIn.clientId && providers.google,
    deployment.appleWebClientId && providers.apple,
  ].filter((provider) => typeof provider === 'object')
  const sources: Record<string, string[]> = {
    'default-src': ["'self'"],
    'script-src': ["'self'", ...hashesOf(page)],
    'style-src': ["'self'", "'unsafe-inline'"],
    'connect-src': ["'self'", 'blob:', 'data:', ...server],
    // The pictures of readers lie where they signed in.
    'img-src': ["'self'", 'blob:', 'data:', 'https:', ...server],
    'media-src': ["'self'", 'blob:', 'data:', ...server],
    'font-src': ["'self'", 'data:', ...server],
    'frame-src': ["'self'", ...originsOf([supportPopup.supportPopupLink, analyticsReportUrl])],
    'frame-ancestors': ["'self'", ...sites],
    'object-src': ["'none'"],
    'base-uri': ["'self'"],
  }
  for (const provider of chosen) {
    for (const [name, added] of Object.entries(provider)) sources[name]?.push(...added)
  }
  const policy = Object.entries(sources).map(([name, allowed]) => [name, ...new Set(allowed)].join(' '))
  return {
    'Content-Security-Policy': policy.join('; '),
    'Referrer-Policy': 'strict-origin-when-cross-origin',
    'X-Content-Type-Options': 'nosniff',
  }
}
