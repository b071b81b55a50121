export interface Deferred<T = void> {
  promise: Promise<T>
  resolve: (value: T | PromiseLike<T>) => void
  reject: (reason?: unknown) => void
}

export interface AutoDropDeferred<T = void> extends Deferred<T> {
  /** The id of the timer. */
  timeout: number
}

function createDeferred<T = void>(): Deferred<T> {
  let resolve!: Deferred<T>['resolve']
  let reject!: Deferred<T>['reject']
  const promise = new Promise<T>((onResolve, onReject) => {
    resolve = onResolve
    reject = onReject
  })
  return { promise, resolve, reject }
}

/** `time` is in ms, as in all functions of this file. */
const wait = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time))

export const PromiseUtils = {
  createDeferred,
  wait,

  /** Creates a promise that resolves after the time, or earlier when `resolve` is called. */
  deferWait(time: number): Deferred {
    const deferred = createDeferred()
    setTimeout(deferred.resolve, time)
    return deferred
  },

  /** Creates a promise that rejects with the message if it is not resolved within the time. */
  createAutoDropDefer<T = void>(time: number, message: string): AutoDropDeferred<T> {
    const deferred = createDeferred<T>()
    const timeout = window.setTimeout(() => deferred.reject(new Error(message)), time)
    const resolve: Deferred<T>['resolve'] = (value) => {
      clearTimeout(timeout)
      deferred.resolve(value)
    }
    return { ...deferred, resolve, timeout }
  },
}
