/** The number of users who sign in with a platform, and how many of them are new. */
export interface PlatformUsers {
  /** The name of the platform. */
  _id: string
  value: number
  delta: number
}

/** One group of numbers in the statistics, for example about guests. */
export interface StatisticsEntry {
  name: string
  platforms?: PlatformUsers[]
  [field: string]: unknown
}

/** The platforms in the order in which they are shown. */
const platformNames = ['email', 'google', 'facebook', 'apple']

/** Returns -1 for an unknown platform, which is therefore shown first. */
const getPlatformIndex = ({ _id }: PlatformUsers): number => platformNames.indexOf(_id)

/** Adds the platforms without users, which the server leaves out, and sorts them. */
export const addMissingPlatforms = (statistics: StatisticsEntry[]): StatisticsEntry[] =>
  statistics.map((entry) => {
    // Only the entry about registered users is divided by platform.
    if (entry.name !== 'users') return entry
    const usedPlatforms = entry.platforms ?? []
    const missingNames = platformNames.filter((name) => !usedPlatforms.some(({ _id }) => _id === name))
    const platforms = [...usedPlatforms, ...missingNames.map((_id) => ({ _id, value: 0, delta: 0 }))]
    platforms.sort((first, second) => getPlatformIndex(first) - getPlatformIndex(second))
    return { ...entry, platforms }
  })
