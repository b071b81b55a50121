export interface LogLevel {
  /** Always five characters, so that log lines are aligned. */
  name: string
  consoleFn: 'log' | 'debug' | 'info' | 'warn' | 'error'
  /** The severity. A message is logged if its severity is at least that of the threshold. */
  level: number
}

export const LogLevels = {
  ALL: { name: 'ALL  ', consoleFn: 'log', level: Number.MIN_VALUE },
  LOG: { name: 'LOG  ', consoleFn: 'log', level: 9000 },
  TRACE: { name: 'TRACE', consoleFn: 'debug', level: 10_000 },
  DEBUG: { name: 'DEBUG', consoleFn: 'debug', level: 20_000 },
  INFO: { name: 'INFO ', consoleFn: 'info', level: 30_000 },
  WARN: { name: 'WARN ', consoleFn: 'warn', level: 40_000 },
  ERROR: { name: 'ERROR', consoleFn: 'error', level: 50_000 },
  FATAL: { name: 'FATAL', consoleFn: 'error', level: 60_000 },
  /** Only used as a threshold that no message reaches. */
  OFF: { name: 'OFF  ', consoleFn: 'log', level: Number.MAX_VALUE },
} as const satisfies Record<string, LogLevel>
