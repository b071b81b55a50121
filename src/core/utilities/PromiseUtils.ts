export interface Deferred<T = void> {
  promise: Promise<T>
  resolve: (value: T | PromiseLike<T>) => void
  reject: (reason?: unknown) => void
}

export interface AutoDropDeferred<T = void> extends Deferred<T> {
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

const wait = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time))

export const PromiseUtils = {
  createDeferred,
  wait,

  /** Resolves by itself after the time, or earlier when told to. */
  deferWait(time: number): Deferred {
    const deferred = createDeferred()
    setTimeout(deferred.resolve, time)
    return deferred
  },

  /** Fails with the message when the time has passed before it is resolved. */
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
