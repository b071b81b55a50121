import { closeSync, openSync } from 'node:fs'
import { setTimeout as wait } from 'node:timers/promises'
import leveldown, { type Done, type LevelDown, type LevelIterator } from 'leveldown'

/** The number of databases whose files stay open while nothing is read or written. */
const maxIdleDatabases = 20
/** The open databases without a running operation. The one that has been idle for the longest time is the first. */
const idleDatabases = new Set<AutoClosingLevel>()

/**
 * The number of files that the process must still be able to open before it opens a database. LevelDB opens four files
 * for an empty database, and more for one with many documents.
 */
const requiredFiles = 50

/**
 * Whether the process can open enough files for another database. A database that cannot open all of its files loses
 * the latest changes without reporting an error.
 */
function canOpenFiles(): boolean {
  const files: number[] = []
  try {
    while (files.length < requiredFiles) files.push(openSync(process.execPath, 'r'))
    return true
  } catch {
    return false
  } finally {
    files.forEach(closeSync)
  }
}

let lastOpening: Promise<unknown> = Promise.resolve()

/** Opens the databases one after the other. Otherwise, several could rely on the same result of `canOpenFiles`. */
function openLevelDatabase(folder: string): Promise<LevelDown> {
  const opening = lastOpening.then(async () => {
    // Files become available when other databases are closed and when requests end.
    while (!canOpenFiles()) await wait(50)
    const level = leveldown(folder)
    await new Promise<void>((resolve, reject) => {
      level.open({}, (error) => (error ? reject(error) : resolve()))
    })
    return level
  })
  lastOpening = opening.catch(() => undefined)
  return opening
}

const closeLevelDatabase = (level: LevelDown): Promise<void> =>
  new Promise((resolve) => level.close(() => resolve()))

class AutoClosingLevel {
  /** levelup requires this field. It does not say whether the files are open. */
  readonly status = 'open'
  private runningOperations = 0
  /** Undefined while the files are closed. */
  private level?: Promise<LevelDown>
  private whenClosed = Promise.resolve()

  constructor(private readonly folder: string) {}

  /** Opens the files with an empty operation. The database is idle after it, so its files can be closed again. */
  open(_options: object, done: Done): void {
    this.runOperation((_level, end) => end(), done)
  }

  close(done: Done): void {
    void this.closeFiles().then(() => done())
  }

  get(key: unknown, options: object, done: Done): void {
    this.runOperation((level, end) => level.get(key, options, end), done)
  }

  batch(operations: object[], options: object, done: Done): void {
    this.runOperation((level, end) => level.batch(operations, options, end), done)
  }

  iterator(options: object): LevelIterator {
    const iteratorPromise = this.beginOperation().then((level) => level.iterator(options))
    // Prevents an unhandled rejection. `next` and `end` report the error.
    iteratorPromise.catch(() => undefined)
    return {
      next: (done) => void iteratorPromise.then((iterator) => iterator.next(done), done),
      end: (done) =>
        void iteratorPromise.then((iterator) => iterator.end(this.createEndCallback(done)), done),
    }
  }

  private runOperation(operation: (level: LevelDown, end: Done) => void, done: Done): void {
    void this.beginOperation().then((level) => operation(level, this.createEndCallback(done)), done)
  }

  /** Opens the files if necessary. They stay open until the callback of `createEndCallback` is called. */
  private beginOperation(): Promise<LevelDown> {
    this.runningOperations += 1
    idleDatabases.delete(this)
    const level = (this.level ??= this.whenClosed.then(() => openLevelDatabase(this.folder)))
    return level.catch((error) => {
      // The files could not be opened, for example because the disk is full. The next operation tries again.
      this.runningOperations -= 1
      if (this.level === level) this.level = undefined
      throw error
    })
  }

  /**
   * Returns a callback for the end of an operation. It closes the database that has been idle for the longest time if
   * there are too many, and calls `done`.
   */
  private createEndCallback(done: Done): Done {
    return (...results) => {
      this.runningOperations -= 1
      if (this.runningOperations === 0) idleDatabases.add(this)
      const [longestIdle] = idleDatabases
      if (idleDatabases.size > maxIdleDatabases) void longestIdle?.closeFiles()
      done(...results)
    }
  }

  private closeFiles(): Promise<void> {
    idleDatabases.delete(this)
    if (this.level) this.whenClosed = this.level.then(closeLevelDatabase)
    this.level = undefined
    return this.whenClosed
  }
}

/**
 * Replaces the LevelDB storage of a PouchDB database. It closes the files of databases that are not in use, because
 * there are two databases for each user, and a process can only open a limited number of files.
 */
export const autoClosingLevel = Object.assign((folder: string) => new AutoClosingLevel(folder), {
  destroy: leveldown.destroy,
})
