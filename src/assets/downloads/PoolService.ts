import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { type Deferred, PromiseUtils } from '@/core/utilities/PromiseUtils'
import { whenPageIdle } from '@/core/utilities/whenPageIdle'

/** Lets a running transfer check whether it has been cancelled. `id` and `message` are not used at present. */
export interface CancelToken {
  /** When the token was created, in ms since 1970. */
  id: number
  message: string
  isCanceled: boolean
  cancel(): void
}

interface Transfer {
  /** The path at which the file will be stored: "<publication id>/<hash>". */
  id: string
  run: () => Promise<void>
  cancelToken: CancelToken
  deferred: Deferred
}

const MAX_RUNNING = 30

/** Creates the reason with which a cancelled transfer rejects. */
export const createCancelReason = (message: string) => ({ type: ErrorTypes.CLEAR_QUEUE, message })

const getFolder = (id: string): string => id.split('/', 1)[0] ?? ''

/** Runs file transfers, a limited number at the same time. */
export class PoolService {
  private waiting: Transfer[] = []
  /** Waiting and running transfers by id. */
  private readonly transfers = new Map<string, Transfer>()
  /** Includes cancelled transfers until they have ended. */
  private runningCount = 0

  createCancelToken(message = ''): CancelToken {
    return {
      id: Date.now(),
      message,
      isCanceled: false,
      cancel() {
        this.isCanceled = true
      },
    }
  }

  /** Adds a transfer. It starts after `flush` has been called. */
  push(run: () => Promise<void>, id: string, cancelToken?: CancelToken): Promise<void> {
    return this.addTransfer(run, id, cancelToken, (transfer) => this.waiting.push(transfer))
  }

  /** Adds a transfer that runs before all others that are waiting. */
  unshift(run: () => Promise<void>, id: string, cancelToken?: CancelToken): Promise<void> {
    return this.addTransfer(run, id, cancelToken, (transfer) => this.waiting.unshift(transfer))
  }

  /** Starts waiting transfers until `MAX_RUNNING` are running. */
  flush(): void {
    while (this.runningCount < MAX_RUNNING) {
      const transfer = this.waiting.shift()
      if (!transfer) return
      void this.runTransfer(transfer)
    }
  }

  /** Cancels the transfers with these ids. */
  clearByIds(ids: readonly string[]): void {
    const canceledIds = new Set(ids)
    this.cancelWhere((id) => canceledIds.has(id))
  }

  /** Cancels all transfers except those into `keptFolders`. */
  clear(keptFolders: readonly string[]): void {
    this.cancelWhere((id) => !keptFolders.includes(getFolder(id)))
  }

  cancelFolder(folder: string): void {
    this.cancelWhere((id) => getFolder(id) === folder)
  }

  /** Returns the promise of the existing transfer if the same file is already waiting or being transferred. */
  private addTransfer(
    run: () => Promise<void>,
    id: string,
    cancelToken = this.createCancelToken(),
    enqueue: (transfer: Transfer) => void,
  ): Promise<void> {
    const existing = this.transfers.get(id)
    if (existing) return existing.deferred.promise
    const transfer = { id, run, cancelToken, deferred: PromiseUtils.createDeferred() }
    this.transfers.set(id, transfer)
    enqueue(transfer)
    return transfer.deferred.promise
  }

  private async runTransfer(transfer: Transfer): Promise<void> {
    const { id, run, deferred } = transfer
    this.runningCount += 1
    const removeTransfer = (): void => {
      if (this.transfers.get(id) === transfer) this.transfers.delete(id)
    }
    try {
      // Waits until the page has loaded the text and narration that the user needs now. This is not necessary while the
      // page is hidden.
      if (!document.hidden) await whenPageIdle()
      await run()
      removeTransfer()
      deferred.resolve()
    } catch (error) {
      removeTransfer()
      deferred.reject(error)
    }
    this.runningCount -= 1
    this.flush()
  }

  /** Rejects the transfers immediately. Those that are already running have to check their token. */
  private cancelWhere(shouldCancel: (id: string) => boolean): void {
    const waiting = new Set(this.waiting)
    this.waiting = this.waiting.filter(({ id }) => !shouldCancel(id))
    for (const transfer of [...this.transfers.values()].filter(({ id }) => shouldCancel(id))) {
      const queueName = waiting.has(transfer) ? 'queue' : 'processing queue'
      this.transfers.delete(transfer.id)
      transfer.cancelToken.cancel()
      transfer.deferred.reject(createCancelReason(`Clear file ${transfer.id} from download ${queueName}`))
    }
  }
}
