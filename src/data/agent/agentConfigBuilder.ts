import type { Configuration } from '@/core/configuration/BuiltInConfiguration'
import { getLogger } from '@/core/logging/Logger'

type AgentParameters = Partial<Configuration['agent']>

/** The user's credentials for the document server. They are part of the user record. */
export interface SyncCredentials {
  user: string
  pass: string
  prefix: string
}

/**
 * The databases on the device. `public` and `query` contain copies of shared documents, such as study classes. `user`
 * contains a copy of the user record. `userRW` contains the documents that the user can change, and is the only one
 * that is replicated.
 */
export const DatabaseNames = { public: 'public', query: 'query', user: 'user', userRW: 'user_rw' } as const

export type AgentConfig = ReturnType<typeof createAgentConfig>

const logger = getLogger('agentConfigBuilder')

export function createAgentConfig(parameters: AgentParameters) {
  const isUrlMissing = Boolean(parameters.enabled && !parameters.url)
  if (isUrlMissing) logger.warn('Configuration missing: "url"')
  return {
    ...parameters,
    url: parameters.url ?? '',
    enabled: !isUrlMissing && Boolean(parameters.enabled),
    adapter: 'idb',
    /** In ms. The longest delay before a failed replication is repeated. */
    retryInterval: (parameters.syncInterval || 240000) / 2,
    /** In ms. Older copies of shared documents are loaded again. */
    queryInvalidateInterval: parameters.queryInvalidateInterval ?? 120000,
    /** In ms. Half an hour shorter than a session on the document server. */
    cookieLifetime: 84600000,
    /** -1 if there is no session cookie. */
    cookieExpiresAt: -1,
    initialized: false,
    _useBasicHeaderAuthorization: true,
    _useCookieAuth: parameters.cookieAuth ?? true,
    dbPrefix: '',
    dbNames: DatabaseNames,
    coursePrefix: 'course',
    /** The credentials for the document server. Null until the replication starts. */
    cred: { user: null, pass: null } as Partial<{ [Key in keyof SyncCredentials]: string | null }>,
    ownerId: null as string | null,
    isGuestMode: false,
    guestPostfix: '_guest',
  }
}
