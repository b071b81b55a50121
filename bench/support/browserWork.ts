interface Span {
  start: number
  end: number
}

const spans: Span[] = []
/** The times at which results of IndexedDB arrived. Until then, a task contains only work of the browser. */
const readTimes: number[] = []

function measureSpan<Result>(work: () => Result): Result {
  const start = performance.now()
  try {
    return work()
  } finally {
    spans.push({ start, end: performance.now() })
  }
}

/**
 * Records the time that the browser needs to parse JSON and to read and write IndexedDB. Our code can't make that faster, so
 * it doesn't count as a long task.
 */
export function trackBrowserWork(): void {
  const { parse } = JSON
  JSON.parse = (...values: Parameters<typeof parse>): unknown => measureSpan(() => parse(...values))

  const table = IDBObjectStore.prototype
  const { get, put } = table
  table.put = function (...values: Parameters<typeof put>) {
    return measureSpan(() => put.apply(this, values))
  }
  table.get = function (...values: Parameters<typeof get>) {
    const request = get.apply(this, values)
    request.addEventListener('success', () => readTimes.push(performance.now()))
    return request
  }

  const result = Object.getOwnPropertyDescriptor(IDBRequest.prototype, 'result')
  Object.defineProperty(IDBRequest.prototype, 'result', {
    ...result,
    get(this: IDBRequest) {
      return measureSpan(() => result?.get?.call(this) as unknown)
    },
  })
}

/** Returns how much of this time the browser has used for parsing and for IndexedDB, in ms. */
export function getBrowserWork(from: number, to: number): number {
  const inside = (time: number): boolean => time >= from && time <= to
  const waiting = (readTimes.find(inside) ?? from) - from
  return spans
    .filter(({ start, end }) => inside(start) && inside(end))
    .reduce((sum, { start, end }) => sum + end - start, waiting)
}
