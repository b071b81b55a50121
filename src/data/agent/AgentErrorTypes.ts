/** Types of errors that turn the agent off until credentials are set again. */
export const AgentErrorTypes = {
  INIT_STORE_ERROR: 'initStore',
  SET_USER_INFO_ERROR: 'setUserInfo',
  POUCH_CONFIG_ERROR: 'pouchConfigError',
  START_SYNC_ERROR: 'startSyncError',
} as const
