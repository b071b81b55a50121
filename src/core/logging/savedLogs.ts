import type { LogLevel } from '@/core/logging/LogLevels'

interface SavedLog {
  type: string
  timeStamp: string
  value: string
  stack: string
}

const CAPACITY = 200

const logs: SavedLog[] = []

/** The newest warnings and errors. */
export const savedLogs = {
  /** Lets a developer read them in the console, as `console.savedLogs`. */
  showInConsole(): void {
    Object.assign(console, { savedLogs: logs })
  },
  /** `time` is in ISO format. */
  add(level: LogLevel, time: string, value: string): void {
    const timeStamp = `${time.slice(0, 19).replace('T', ' ')}Z`
    logs.push({ type: level.name, timeStamp, value: value.trim(), stack: new Error().stack ?? '' })
    if (logs.length > CAPACITY) logs.shift()
  },
}
