/** Wrong passwords, by an address and a caller, that are answered at once. */
const free = 5
const firstWait = 500
/** The application takes the network for lost when an answer needs 10 s. */
const longestWait = 4000
/** Between two that are looked at, where many wait side by side. */
const pause = 1000
const forgottenAfter = 60 * 60 * 1000
const mostRemembered = 10_000

interface Guesses {
  count: number
  lastAt: number
  lookedAt: number
}

/** Looks at a password, later with each wrong one before it. */
export type PasswordCheck = (
  email: string,
  caller: string,
  isRight: () => Promise<boolean>,
) => Promise<boolean>

export function createPasswordCheck(): PasswordCheck {
  const remembered = new Map<string, Guesses>()

  function count(key: string): Guesses {
    const known = remembered.get(key)
    const isFresh = known && Date.now() - known.lastAt < forgottenAfter
    const guesses = isFresh ? known : { count: 0, lastAt: 0, lookedAt: 0 }
    guesses.count += 1
    guesses.lastAt = Date.now()
    // The one of the longest ago stands first.
    remembered.delete(key)
    remembered.set(key, guesses)
    const [oldest = ''] = remembered.keys()
    if (remembered.size > mostRemembered) remembered.delete(oldest)
    return guesses
  }

  return async (email, caller, isRight) => {
    const key = `${caller} ${email.toLowerCase()}`
    const guesses = count(key)
    const number = guesses.count
    if (number > free) {
      const wait = Math.min(firstWait * 2 ** (number - free - 1), longestWait)
      await new Promise((resolve) => setTimeout(resolve, wait))
      // Many at once are no faster than one after the other, and keep nobody out who comes after them.
      if (guesses.count !== number && Date.now() - guesses.lookedAt < pause) return false
    }
    guesses.lookedAt = Date.now()
    const isFound = await isRight()
    if (isFound) remembered.delete(key)
    return isFound
  }
}
