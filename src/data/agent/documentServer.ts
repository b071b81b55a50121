import { getLogger } from '@/core/logging/Logger'
import { DatabaseNames, type AgentConfig } from '@/data/agent/agentConfigBuilder'
import { createFailure } from '@/data/agent/agentFailures'
import { AgentTools } from '@/data/agent/AgentTools'

/** Not through the HTTP layer: a document server that is away must not take the application offline. */
const PROBE_TIMEOUT = 3000

const logger = getLogger('agentStorage.DataFlow')

function getRemoteName({ cred }: AgentConfig, name: string): string {
  if (!cred.prefix) throw new Error("no prefix available. don't send request")
  if (name === DatabaseNames.public || name === DatabaseNames.query) return cred.prefix + name
  if (name === DatabaseNames.user) return `${cred.prefix}user_${cred.user}`
  if (name === DatabaseNames.userRW) return `${cred.prefix}user_${cred.user}_rw`
  return name
}

export const getRemoteUrl = (config: AgentConfig, name: string): string =>
  `${config.url}/${encodeURIComponent(getRemoteName(config, name))}`

function basicAuthorization({ user, pass }: AgentConfig['cred']): string {
  const bytes = new TextEncoder().encode(`${user}:${pass}`)
  return `Basic ${btoa(String.fromCharCode(...bytes))}`
}

/** The server may end its session earlier than is expected: the next run signs in anew. */
async function fetchWithCookie(
  config: AgentConfig,
  url: string | Request,
  options: RequestInit,
): Promise<Response> {
  const response = await fetch(url, { ...options, credentials: 'include' })
  if (response.status === 401) config.cookieExpiresAt = -1
  return response
}

/** The one way in which requests to the document server say who asks. */
export const createAuthorizedFetch =
  (config: AgentConfig) =>
  (url: string | Request, options: RequestInit = {}): Promise<Response> => {
    if (config._useCookieAuth) return fetchWithCookie(config, url, options)
    const headers = new Headers(options.headers)
    headers.set('Authorization', basicAuthorization(config.cred))
    return fetch(url, { ...options, headers, credentials: 'same-origin' })
  }

/** Status 0 stands for a server that could not be reached. */
async function fetchStatus(request: Promise<Response>): Promise<Response> {
  return request.catch((error) => {
    throw createFailure(0, 'unreachable', String(error))
  })
}

export async function probeDocumentServer({ url }: AgentConfig): Promise<void> {
  const signal = AbortSignal.timeout(PROBE_TIMEOUT)
  const response = await fetchStatus(fetch(url, { signal }))
  if (response.status !== 200) throw createFailure(response.status, 'error', await response.text())
}

/** Wrong credentials count as available: the replication itself will say so. */
export async function checkDatabaseAvailability(config: AgentConfig, name: string): Promise<void> {
  const url = getRemoteUrl(config, name)
  logger.trace(`Check availability of ${AgentTools.safeUrl(url)}`)
  const { status } = await fetchStatus(createAuthorizedFetch(config)(url))
  if (status !== 200 && status !== 401)
    throw createFailure(status, 'error', `database not available: ${status}`)
  logger.log(`    Available: ${AgentTools.safeUrl(url)}`)
}

async function logIn(config: AgentConfig): Promise<void> {
  logger.log(`_authorize with ${config.cred.user}`)
  const body = new URLSearchParams({ name: config.cred.user ?? '', password: config.cred.pass ?? '' })
  const request = fetch(`${config.url}/_session`, { method: 'POST', body, credentials: 'include' })
  const response = await fetchStatus(request)
  if (!response.ok) throw createFailure(response.status, 'error', await response.text())
  config.cookieExpiresAt = Date.now() + config.cookieLifetime
}

let login: Promise<void> | undefined

/** Only under cookie authorisation: takes a session cookie unless a valid one is held. */
export async function ensureSession(config: AgentConfig): Promise<void> {
  if (config.cookieExpiresAt > Date.now()) return
  login ??= logIn(config).finally(() => (login = undefined))
  await login
}
