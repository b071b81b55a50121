interface Span {
  start: number
  end: number
}

const spans: Span[] = []
/**
 * When results of IndexedDB arrived. Until its result arrives, a task contains only the browser's work of reading it.
 */
const resultTimes: number[] = []

function runAndRecordTime<Result>(work: () => Result): Result {
  const start = performance.now()
  try {
    return work()
  } finally {
    spans.push({ start, end: performance.now() })
  }
}

/**
 * Records the time that the browser needs to parse JSON and to read and write IndexedDB. Our code can't make that
 * faster, so it doesn't count as a long task.
 */
export function recordJsonAndDatabaseTimes(): void {
  const { parse } = JSON
  JSON.parse = (...values: Parameters<typeof parse>): unknown => runAndRecordTime(() => parse(...values))

  const objectStore = IDBObjectStore.prototype
  const { get, put } = objectStore
  objectStore.put = function (...values: Parameters<typeof put>) {
    return runAndRecordTime(() => put.apply(this, values))
  }
  objectStore.get = function (...values: Parameters<typeof get>) {
    const request = get.apply(this, values)
    request.addEventListener('success', () => resultTimes.push(performance.now()))
    return request
  }

  const result = Object.getOwnPropertyDescriptor(IDBRequest.prototype, 'result')
  Object.defineProperty(IDBRequest.prototype, 'result', {
    ...result,
    get(this: IDBRequest) {
      return runAndRecordTime(() => result?.get?.call(this) as unknown)
    },
  })
}

/** Returns how long the browser has worked on JSON and IndexedDB between two times, in ms. */
export function getJsonAndDatabaseTime(from: number, to: number): number {
  const isInside = (time: number): boolean => time >= from && time <= to
  const waitingTime = (resultTimes.find(isInside) ?? from) - from
  return spans
    .filter(({ start, end }) => isInside(start) && isInside(end))
    .reduce((sum, { start, end }) => sum + end - start, waitingTime)
}
