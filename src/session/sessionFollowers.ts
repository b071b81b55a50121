interface SessionFollowers {
  /** The catalogue's tables on the device are those of one user. */
  setUserId(id: string): void
}

/** What higher rooms do when the session changes; the start says it before a session is restored. */
export const sessionFollowers: SessionFollowers = {
  setUserId() {},
}
