import { getLogger } from '@/core/logging/Logger'
import { DatabaseNames, type AgentConfig } from '@/data/agent/agentConfigBuilder'
import { createFailure } from '@/data/agent/agentFailures'
import { AgentTools } from '@/data/agent/AgentTools'

// This file uses `fetch` instead of `HttpClient`, which would take the application offline if only the document
// server is unreachable.

/** In ms. */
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

function createBasicAuthorization({ user, pass }: AgentConfig['cred']): string {
  const bytes = new TextEncoder().encode(`${user}:${pass}`)
  return `Basic ${btoa(String.fromCharCode(...bytes))}`
}

async function fetchWithCookie(
  config: AgentConfig,
  url: string | Request,
  options: RequestInit,
): Promise<Response> {
  const response = await fetch(url, { ...options, credentials: 'include' })
  // The server has ended the session early. The next run of the replication must sign in again.
  if (response.status === 401) config.cookieExpiresAt = -1
  return response
}

/** Returns a `fetch` function that adds the user's credentials. All requests to the user's databases must use it. */
export const createAuthorizedFetch =
  (config: AgentConfig) =>
  (url: string | Request, options: RequestInit = {}): Promise<Response> => {
    if (config._useCookieAuth) return fetchWithCookie(config, url, options)
    const headers = new Headers(options.headers)
    headers.set('Authorization', createBasicAuthorization(config.cred))
    // PouchDB sets `credentials` to "include", but no cookie is needed here.
    return fetch(url, { ...options, headers, credentials: 'same-origin' })
  }

/** Waits for the response. Rejects with status 0 if the server cannot be reached. */
async function waitForResponse(request: Promise<Response>): Promise<Response> {
  return request.catch((error) => {
    throw createFailure(0, 'unreachable', String(error))
  })
}

/** Rejects if the document server does not respond, or responds with an error. */
export async function probeDocumentServer({ url }: AgentConfig): Promise<void> {
  const signal = AbortSignal.timeout(PROBE_TIMEOUT)
  const response = await waitForResponse(fetch(url, { signal }))
  if (response.status !== 200) throw createFailure(response.status, 'error', await response.text())
}

/** Rejects if the database is not available. Wrong credentials are accepted here: the replication reports them. */
export async function checkDatabaseAvailability(config: AgentConfig, name: string): Promise<void> {
  const url = getRemoteUrl(config, name)
  logger.trace(`Check availability of ${AgentTools.safeUrl(url)}`)
  const { status } = await waitForResponse(createAuthorizedFetch(config)(url))
  if (status !== 200 && status !== 401)
    throw createFailure(status, 'error', `database not available: ${status}`)
  logger.log(`    Available: ${AgentTools.safeUrl(url)}`)
}

async function signIn(config: AgentConfig): Promise<void> {
  logger.log(`_authorize with ${config.cred.user}`)
  const body = new URLSearchParams({ name: config.cred.user ?? '', password: config.cred.pass ?? '' })
  const request = fetch(`${config.url}/_session`, { method: 'POST', body, credentials: 'include' })
  const response = await waitForResponse(request)
  if (!response.ok) throw createFailure(response.status, 'error', await response.text())
  config.cookieExpiresAt = Date.now() + config.cookieLifetime
}

/**
 * The running sign-in, which all callers share. If it is still that of the previous user, the replication of the new
 * user fails at first, and its next run signs in again.
 */
let pendingSignIn: Promise<void> | undefined

/** Signs in to the document server unless the session cookie is still valid. Only for authorisation with cookies. */
export async function ensureSession(config: AgentConfig): Promise<void> {
  if (config.cookieExpiresAt > Date.now()) return
  pendingSignIn ??= signIn(config).finally(() => (pendingSignIn = undefined))
  await pendingSignIn
}
