interface SessionListeners {
  /** The catalogue's tables on the device are those of one user. */
  onUserSet(id: string): void
}

/** What higher rooms do when the session changes; the start says it before a session is restored. */
export const sessionListeners: SessionListeners = {
  onUserSet() {},
}
