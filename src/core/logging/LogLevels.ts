export interface LogLevel {
  /** Always five characters, so that log lines are aligned. */
  name: string
  consoleFn: 'log' | 'debug' | 'info' | 'warn' | 'error'
  /** A message is logged if its severity is at least that of the threshold. */
  severity: number
}

export const LogLevels = {
  ALL: { name: 'ALL  ', consoleFn: 'log', severity: Number.MIN_VALUE },
  LOG: { name: 'LOG  ', consoleFn: 'log', severity: 9000 },
  TRACE: { name: 'TRACE', consoleFn: 'debug', severity: 10_000 },
  DEBUG: { name: 'DEBUG', consoleFn: 'debug', severity: 20_000 },
  INFO: { name: 'INFO ', consoleFn: 'info', severity: 30_000 },
  WARN: { name: 'WARN ', consoleFn: 'warn', severity: 40_000 },
  ERROR: { name: 'ERROR', consoleFn: 'error', severity: 50_000 },
  FATAL: { name: 'FATAL', consoleFn: 'error', severity: 60_000 },
  /** Only used as a threshold that no message reaches. */
  OFF: { name: 'OFF  ', consoleFn: 'log', severity: Number.MAX_VALUE },
} as const satisfies Record<string, LogLevel>
