import { once } from 'es-toolkit'
import { LogLevels, type LogLevel } from '@/core/logging/LogLevels'
import type { MessageParams } from '@/core/logging/Message'
import { MessageBuffer } from '@/core/logging/MessageBuffer'
import { parseLogArguments } from '@/core/logging/parseLogArguments'
import { removeSecrets } from '@/core/logging/removeSecrets'
import { savedLogs } from '@/core/logging/savedLogs'
import { toLogText } from '@/core/logging/toLogText'
import { createRandomText } from '@/core/utilities/createRandomText'
import { getPageQuery } from '@/core/utilities/getPageQuery'

/** Logs any values. To send the message to the server without delay, add `{ sendError: true }` as the last one. */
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

/** Identifies the open page in the messages, because the user can have several. */
const windowId = createRandomText('abcdefghijklmnopqrstuvwxyz', 10)
let sharedParams: Partial<MessageParams> = {}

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

/** Runs when the first logger is created. Returns the levels from which messages are written or sent. */
const startLogging = once((): { consoleThreshold: LogLevel; serverThreshold: LogLevel } => {
  savedLogs.showInConsole()
  // By default, all messages are sent to the server, and none is written to the console. The URL can contain other
  // levels, for example "?logLevel=warn".
  return {
    consoleThreshold: getLevelFromUrl('logLevel', LogLevels.OFF),
    serverThreshold: getLevelFromUrl('sendLogLevel', LogLevels.ALL),
  }
})

function getLevelFromUrl(parameter: string, defaultLevel: LogLevel): LogLevel {
  const name = getPageQuery()[parameter]?.toUpperCase() ?? ''
  return Object.entries<LogLevel>(LogLevels).find(([key]) => key === name)?.[1] ?? defaultLevel
}

function createLogFunction(source: string, level: LogLevel): LogFunction {
  const { consoleThreshold, serverThreshold } = startLogging()
  // The application can replace the console functions later to silence them. Messages that were requested with
  // "logLevel" must still appear, so this keeps the original function.
  const writeToConsole =
    level.level >= consoleThreshold.level ? console[level.consoleFn].bind(console) : undefined
  return (...logArguments) => {
    const { values, isUrgent } = parseLogArguments(logArguments)
    const text = `[${source}] ${removeSecrets(toLogText(values))}`
    const time = new Date().toISOString()
    writeToConsole?.(`${time} [${level.name}] ${text}`)
    if (level.level >= LogLevels.WARN.level) savedLogs.add(level, time, text)
    if (level.level >= serverThreshold.level) sendToServer(level, text)
    if (isUrgent) MessageBuffer.flushSync()
  }
}

function sendToServer(level: LogLevel, text: string): void {
  // The sample server uses this logger, too, but has no page.
  if (typeof location === 'undefined') return
  const url = removeSecrets(location.href)
  const params = { ...sharedParams, level: level.name.trim(), windowId, url }
  MessageBuffer.push({ type: 'Log', text, params, timestamp: Date.now() })
}
