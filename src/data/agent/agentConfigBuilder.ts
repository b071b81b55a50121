import type { Configuration } from '@/core/configuration/BuiltInConfiguration'
import { getLogger } from '@/core/logging/Logger'

type AgentParameters = Partial<Configuration['agent']>

/** The user's credentials for the document server. They are part of the user record. */
export interface SyncCredentials {
  user: string
  pass: string
  /** The beginning of the names of the databases on the server. */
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

/**
 * Creates the state of one session: the parameters of the configuration, and what `agentStorage` and its replication
 * change later.
 */
export function createAgentConfig(parameters: AgentParameters) {
  const isUrlMissing = Boolean(parameters.enabled && !parameters.url)
  if (isUrlMissing) logger.warn('Configuration missing: "url"')
  return {
    ...parameters,
    url: parameters.url ?? '',
    /** Has no effect: `localAgent` reads the parameter itself. */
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
    /** Whether the databases of `ownerId` are open. */
    initialized: false,
    /** Has no effect: the password is sent with each request if `_useCookieAuth` is false. */
    _useBasicHeaderAuthorization: true,
    /** Whether to sign in to the document server once, and then use its session cookie. */
    _useCookieAuth: parameters.cookieAuth ?? true,
    /** The edition and branch of the application, such as "qor-master". The databases of each have their own names. */
    dbPrefix: '',
    dbNames: DatabaseNames,
    coursePrefix: 'course',
    /** The credentials for the document server. Null until the replication starts or the user signs out. */
    cred: { user: null, pass: null } as Partial<{ [Key in keyof SyncCredentials]: string | null }>,
    /** The user's name on the document server. */
    ownerId: null as string | null,
    isGuestMode: false,
    guestPostfix: '_guest',
  }
}
