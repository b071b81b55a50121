/** How many attempts for the same email address and client are checked without a delay. */
const FREE_ATTEMPTS = 5
/** In ms, like all times here. The delay doubles with each further attempt. */
const FIRST_DELAY = 500
/** The application treats the connection as lost if a response takes 10 s. */
const MAX_DELAY = 4000
/** The minimum time between two checks if several attempts wait at the same time. */
const MIN_CHECK_INTERVAL = 1000
/** If there is no new attempt, the previous ones are forgotten after this time. */
const ATTEMPTS_LIFETIME = 60 * 60 * 1000
const MAX_ENTRIES = 10_000

interface Attempts {
  count: number
  lastAttemptAt: number
  lastCheckAt: number
}

/**
 * Returns whether the password is correct. After several wrong attempts, it waits before it calls `isCorrect`, so that
 * an attacker cannot try many passwords.
 */
export type PasswordCheck = (
  email: string,
  ipAddress: string,
  isCorrect: () => Promise<boolean>,
) => Promise<boolean>

export function createPasswordCheck(): PasswordCheck {
  /** By IP address and email. The keys with the oldest attempts come first. */
  const attemptsByKey = new Map<string, Attempts>()

  function countAttempt(key: string): Attempts {
    const previous = attemptsByKey.get(key)
    const isRecent = previous && Date.now() - previous.lastAttemptAt < ATTEMPTS_LIFETIME
    const attempts = isRecent ? previous : { count: 0, lastAttemptAt: 0, lastCheckAt: 0 }
    attempts.count += 1
    attempts.lastAttemptAt = Date.now()
    // A map keeps the order in which keys were added. Deleting the key first moves it to the end.
    attemptsByKey.delete(key)
    attemptsByKey.set(key, attempts)
    const [oldestKey = ''] = attemptsByKey.keys()
    if (attemptsByKey.size > MAX_ENTRIES) attemptsByKey.delete(oldestKey)
    return attempts
  }

  return async (email, ipAddress, isCorrect) => {
    const key = `${ipAddress} ${email.toLowerCase()}`
    const attempts = countAttempt(key)
    const attemptNumber = attempts.count
    if (attemptNumber > FREE_ATTEMPTS) {
      const delay = Math.min(FIRST_DELAY * 2 ** (attemptNumber - FREE_ATTEMPTS - 1), MAX_DELAY)
      await new Promise((resolve) => setTimeout(resolve, delay))
      // Reject some of the attempts that wait at the same time, so that sending many is not faster than sending one
      // after the other. The latest attempt is always checked, because it may come from the owner of the account.
      const isLatest = attempts.count === attemptNumber
      if (!isLatest && Date.now() - attempts.lastCheckAt < MIN_CHECK_INTERVAL) return false
    }
    attempts.lastCheckAt = Date.now()
    const isAccepted = await isCorrect()
    if (isAccepted) attemptsByKey.delete(key)
    return isAccepted
  }
}
