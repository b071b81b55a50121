/** How many users sign in with a platform, and how many of them are new. */
export interface PlatformUsers {
  _id: string
  value: number
  delta: number
}

/** One of the figures that the server has collected. */
export interface StatisticsEntry {
  name: string
  platforms?: PlatformUsers[]
  [figure: string]: unknown
}

const platforms = ['email', 'google', 'facebook', 'apple']

const placeOf = ({ _id }: PlatformUsers): number => platforms.indexOf(_id)

/** The server leaves out the platforms that nobody uses. */
export const addMissingPlatforms = (statistics: StatisticsEntry[]): StatisticsEntry[] =>
  statistics.map((entry) => {
    if (entry.name !== 'users') return entry
    const known = entry.platforms ?? []
    const missing = platforms.filter((name) => !known.some(({ _id }) => _id === name))
    const all = [...known, ...missing.map((_id) => ({ _id, value: 0, delta: 0 }))]
    return { ...entry, platforms: all.toSorted((first, second) => placeOf(first) - placeOf(second)) }
  })
