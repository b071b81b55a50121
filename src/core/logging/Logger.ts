import { LogLevels, type LogLevel } from '@/core/logging/LogLevels'
import type { MessageParams } from '@/core/logging/Message'
import { MessageBuffer } from '@/core/logging/MessageBuffer'
import { toLogText } from '@/core/logging/toLogText'
import { removeSecrets } from '@/core/logging/removeSecrets'
import { getPageQuery } from '@/core/utilities/getPageQuery'
import { createRandomText } from '@/core/utilities/createRandomText'

type LogFunction = (...values: unknown[]) => void

export interface Logger {
  all: LogFunction
  log: LogFunction
  trace: LogFunction
  debug: LogFunction
  info: LogFunction
  warn: LogFunction
  error: LogFunction
  fatal: LogFunction
}

/**
 * The last argument of a log call can be such a record. It does not become part of the text. `isLogOptions` recognises
 * it by its fields.
 */
interface LogOptions {
  /** True if this message and all others that are waiting must be sent to the server immediately. */
  sendError?: boolean
  /** Only marks the record as options, without another effect. No call uses it at present. */
  stubError?: boolean
}

interface SavedLog {
  type: string
  timeStamp: string
  value: string
  stack: string
}

const SAVED_LOGS_LIMIT = 200

const windowId = createRandomText('abcdefghijklmnopqrstuvwxyz', 10)
/** The newest warnings and errors. A developer can read them in the console as `console.savedLogs`. */
const savedLogs: SavedLog[] = []
Object.assign(console, { savedLogs })

let sharedParams: Partial<MessageParams> = {}

function getLevelFromUrl(parameter: string, defaultLevel: LogLevel): LogLevel {
  const name = getPageQuery()[parameter]?.toUpperCase() ?? ''
  return Object.entries<LogLevel>(LogLevels).find(([key]) => key === name)?.[1] ?? defaultLevel
}

// The URL can contain other thresholds, for example "?logLevel=warn". By default, all messages are sent to the server,
// and none is written to the console.
const consoleThreshold = getLevelFromUrl('logLevel', LogLevels.OFF)
const serverThreshold = getLevelFromUrl('sendLogLevel', LogLevels.ALL)

const isLogOptions = (value: unknown): value is LogOptions =>
  typeof value === 'object' &&
  value !== null &&
  !Array.isArray(value) &&
  (Object.hasOwn(value, 'sendError') || Object.hasOwn(value, 'stubError'))

function addToSavedLogs(level: LogLevel, time: string, value: string): void {
  const timeStamp = `${time.slice(0, 19).replace('T', ' ')}Z`
  savedLogs.push({ type: level.name, timeStamp, value: value.trim(), stack: new Error().stack ?? '' })
  if (savedLogs.length > SAVED_LOGS_LIMIT) savedLogs.shift()
}

function sendToServer(level: LogLevel, text: string): void {
  // The sample server uses this logger, too, but has no page.
  if (typeof location === 'undefined') return
  const url = removeSecrets(location.href)
  const params = { ...sharedParams, level: level.name.trim(), windowId, url }
  MessageBuffer.push({ type: 'Log', text, params, timestamp: Date.now() })
}

function createLogFunction(name: string, level: LogLevel): LogFunction {
  // The application can replace the console functions later to silence them. Messages that were requested with
  // "logLevel" must still appear, so this keeps the original function.
  const writeToConsole =
    level.level >= consoleThreshold.level ? console[level.consoleFn].bind(console) : undefined
  return (...values) => {
    const last = values.at(-1)
    const options = isLogOptions(last) ? last : undefined
    const text = `[${name}] ${removeSecrets(toLogText(options ? values.slice(0, -1) : values))}`
    const time = new Date().toISOString()
    writeToConsole?.(`${time} [${level.name}] ${text}`)
    if (level.level >= LogLevels.WARN.level) addToSavedLogs(level, time, text)
    if (level.level >= serverThreshold.level) sendToServer(level, text)
    if (options?.sendError) MessageBuffer.flushSync()
  }
}

/** Sets fields that are sent to the server with every message. */
export function initParams(params: Partial<MessageParams>): void {
  sharedParams = { ...sharedParams, ...params }
}

/**
 * `name` is the name of the source file, or a path such as "utils/publicationUtils". It appears in each message, with
 * dots instead of "/" and ":".
 */
export function getLogger(name: string): Logger {
  const source = name.replace(/[/:]/g, '.')
  return {
    all: createLogFunction(source, LogLevels.ALL),
    log: createLogFunction(source, LogLevels.LOG),
    trace: createLogFunction(source, LogLevels.TRACE),
    debug: createLogFunction(source, LogLevels.DEBUG),
    info: createLogFunction(source, LogLevels.INFO),
    warn: createLogFunction(source, LogLevels.WARN),
    error: createLogFunction(source, LogLevels.ERROR),
    fatal: createLogFunction(source, LogLevels.FATAL),
  }
}
