interface Span {
  start: number
  end: number
}

const spans: Span[] = []
/** When the browser hands over what it has read from a table: before that its task was not ours. */
const arrivals: number[] = []

function timed<Result>(work: () => Result): Result {
  const start = performance.now()
  try {
    return work()
  } finally {
    spans.push({ start, end: performance.now() })
  }
}

/** Parsing, and copying into and out of the tables: work of the browser that no code can make quicker. */
export function watchBrowserWork(): void {
  const { parse } = JSON
  JSON.parse = (...values: Parameters<typeof parse>): unknown => timed(() => parse(...values))

  const table = IDBObjectStore.prototype
  const { get, put } = table
  table.put = function (...values: Parameters<typeof put>) {
    return timed(() => put.apply(this, values))
  }
  table.get = function (...values: Parameters<typeof get>) {
    const request = get.apply(this, values)
    request.addEventListener('success', () => arrivals.push(performance.now()))
    return request
  }

  const result = Object.getOwnPropertyDescriptor(IDBRequest.prototype, 'result')
  Object.defineProperty(IDBRequest.prototype, 'result', {
    ...result,
    get(this: IDBRequest) {
      return timed(() => result?.get?.call(this) as unknown)
    },
  })
}

/** How much of the time between belongs to the browser, in ms. */
export function sumBrowserWork(from: number, to: number): number {
  const inside = (time: number): boolean => time >= from && time <= to
  const waiting = (arrivals.find(inside) ?? from) - from
  return spans
    .filter(({ start, end }) => inside(start) && inside(end))
    .reduce((sum, { start, end }) => sum + end - start, waiting)
}
