import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { type Deferred, PromiseUtils } from '@/core/utilities/PromiseUtils'
import { whenIdle } from '@/core/utilities/whenIdle'

/** Tells a transfer that nobody wants its result any more. */
export interface CancelToken {
  id: number
  message: string
  isCanceled: boolean
  cancel(): void
}

interface Command {
  /** Where the file will lie. */
  id: string
  run: () => Promise<void>
  cancelToken: CancelToken
  deferred: Deferred
}

const CAPACITY = 30

export const createWithdrawal = (message: string) => ({ type: ErrorTypes.CLEAR_QUEUE, message })

const folderOf = (id: string): string => id.split('/', 1)[0] ?? ''

/** Runs the transfers of files, so many at a time. */
export class PoolService {
  private waiting: Command[] = []
  /** Those that wait and those that run. */
  private readonly commands = new Map<string, Command>()
  /** A withdrawn transfer keeps its place until it has ended. */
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

  /** Before all that wait. */
  unshift(run: () => Promise<void>, id: string, cancelToken?: CancelToken): Promise<void> {
    return this.add(run, id, cancelToken, (command) => this.waiting.unshift(command))
  }

  flush(): void {
    while (this.runningCount < CAPACITY) {
      const command = this.waiting.shift()
      if (!command) return
      void this.start(command)
    }
  }

  clearByIds(ids: readonly string[]): void {
    const meant = new Set(ids)
    this.withdraw((id) => meant.has(id))
  }

  /** Withdraws all but what comes into these folders. */
  clear(keptFolders: readonly string[]): void {
    this.withdraw((id) => !keptFolders.includes(folderOf(id)))
  }

  clearFolder(folder: string): void {
    this.withdraw((id) => folderOf(id) === folder)
  }

  /** Who asks for a file that is on its way shares the transfer. */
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

  private async start(command: Command): Promise<void> {
    const { id, run, deferred } = command
    this.runningCount += 1
    const forget = (): void => {
      if (this.commands.get(id) === command) this.commands.delete(id)
    }
    try {
      // What people read and hear comes first; nobody looks at a hidden page.
      if (!document.hidden) await whenIdle()
      await run()
      forget()
      deferred.resolve()
    } catch (error) {
      forget()
      deferred.reject(error)
    }
    this.runningCount -= 1
    this.flush()
  }

  private withdraw(isMeant: (id: string) => boolean): void {
    const waiting = new Set(this.waiting)
    this.waiting = this.waiting.filter(({ id }) => !isMeant(id))
    for (const command of [...this.commands.values()].filter(({ id }) => isMeant(id))) {
      const place = waiting.has(command) ? 'queue' : 'processing queue'
      this.commands.delete(command.id)
      command.cancelToken.cancel()
      command.deferred.reject(createWithdrawal(`Clear file ${command.id} from download ${place}`))
    }
  }
}
