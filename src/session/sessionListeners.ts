interface SessionListeners {
  /** Called with the id of the user or guest whose catalogue the device should use. */
  onUserSet(id: string): void
}

/** Functions of later layers, which this layer cannot import. They are set before the session is restored. */
export const sessionListeners: SessionListeners = {
  onUserSet() {},
}
