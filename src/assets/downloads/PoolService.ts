import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { type Deferred, PromiseUtils } from '@/core/utilities/PromiseUtils'
import { whenPageIdle } from '@/core/utilities/whenPageIdle'

/** Lets a running transfer check whether it has been cancelled. */
export interface CancelToken {
  id: number
  message: string
  isCanceled: boolean
  cancel(): void
}

interface Command {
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
  private waiting: Command[] = []
  /** Waiting and running commands by id. */
  private readonly commands = new Map<string, Command>()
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

  push(run: () => Promise<void>, id: string, cancelToken?: CancelToken): Promise<void> {
    return this.add(run, id, cancelToken, (command) => this.waiting.push(command))
  }

  /** Adds a transfer that runs before all others that are waiting. */
  unshift(run: () => Promise<void>, id: string, cancelToken?: CancelToken): Promise<void> {
    return this.add(run, id, cancelToken, (command) => this.waiting.unshift(command))
  }

  /** Starts waiting transfers until `MAX_RUNNING` are running. */
  flush(): void {
    while (this.runningCount < MAX_RUNNING) {
      const command = this.waiting.shift()
      if (!command) return
      void this.runCommand(command)
    }
  }

  clearByIds(ids: readonly string[]): void {
    const canceledIds = new Set(ids)
    this.cancelWhere((id) => canceledIds.has(id))
  }

  /** Cancels all transfers except those into `keptFolders`. */
  clear(keptFolders: readonly string[]): void {
    this.cancelWhere((id) => !keptFolders.includes(getFolder(id)))
  }

  clearFolder(folder: string): void {
    this.cancelWhere((id) => getFolder(id) === folder)
  }

  /** Returns the promise of the existing transfer if the same file is already waiting or being transferred. */
  private add(
    run: () => Promise<void>,
    id: string,
    cancelToken = this.createCancelToken(),
    enqueue: (command: Command) => void,
  ): Promise<void> {
    const existing = this.commands.get(id)
    if (existing) return existing.deferred.promise
    const command = { id, run, cancelToken, deferred: PromiseUtils.createDeferred() }
    this.commands.set(id, command)
    enqueue(command)
    return command.deferred.promise
  }

  private async runCommand(command: Command): Promise<void> {
    const { id, run, deferred } = command
    this.runningCount += 1
    const removeCommand = (): void => {
      if (this.commands.get(id) === command) this.commands.delete(id)
    }
    try {
      // Waits until the page has loaded the text and narration that the reader needs now. Nobody reads in a hidden
      // page.
      if (!document.hidden) await whenPageIdle()
      await run()
      removeCommand()
      deferred.resolve()
    } catch (error) {
      removeCommand()
      deferred.reject(error)
    }
    this.runningCount -= 1
    this.flush()
  }

  private cancelWhere(shouldCancel: (id: string) => boolean): void {
    const waiting = new Set(this.waiting)
    this.waiting = this.waiting.filter(({ id }) => !shouldCancel(id))
    for (const command of [...this.commands.values()].filter(({ id }) => shouldCancel(id))) {
      const queueName = waiting.has(command) ? 'queue' : 'processing queue'
      this.commands.delete(command.id)
      command.cancelToken.cancel()
      command.deferred.reject(createCancelReason(`Clear file ${command.id} from download ${queueName}`))
    }
  }
}
