import { closeSync, openSync } from 'node:fs'
import { setTimeout as wait } from 'node:timers/promises'
import leveldown, { type Done, type LevelDown, type LevelIterator } from 'leveldown'

/** So many databases keep their files open while nobody reads or writes in them. */
const mostResting = 20
/** Those, the one that has rested longest first. */
const resting = new Set<AutoClosingLevel>()

/** Where the system lets it open no more files, a database loses what was written last, and says nothing. */
function hasRoom(): boolean {
  const files: number[] = []
  try {
    while (files.length < 50) files.push(openSync(process.execPath, 'r'))
    return true
  } catch {
    return false
  } finally {
    files.forEach(closeSync)
  }
}

let lastOpening: Promise<unknown> = Promise.resolve()

/** One after the other, so that each finds the room that it has seen. */
function openFiles(folder: string): Promise<LevelDown> {
  const opening = lastOpening.then(async () => {
    while (!hasRoom()) await wait(50)
    const files = leveldown(folder)
    await new Promise<void>((resolve, reject) => {
      files.open({}, (error) => (error ? reject(error) : resolve()))
    })
    return files
  })
  lastOpening = opening.catch(() => undefined)
  return opening
}

const closeFiles = (files: LevelDown): Promise<void> => new Promise((resolve) => files.close(() => resolve()))

class AutoClosingLevel {
  readonly status = 'open'
  private users = 0
  private files?: Promise<LevelDown>
  private closed = Promise.resolve()

  constructor(private readonly folder: string) {}

  open(_options: object, done: Done): void {
    this.files = openFiles(this.folder)
    this.files.then(() => this.use((_files, end) => end(), done), done)
  }

  close(done: Done): void {
    void this.rest().then(() => done())
  }

  get(key: unknown, options: object, done: Done): void {
    this.use((files, end) => files.get(key, options, end), done)
  }

  batch(operations: object[], options: object, done: Done): void {
    this.use((files, end) => files.batch(operations, options, end), done)
  }

  iterator(options: object): LevelIterator {
    const opened = this.take().then((files) => files.iterator(options))
    opened.catch(() => undefined)
    return {
      next: (done) => void opened.then((iterator) => iterator.next(done), done),
      end: (done) => void opened.then((iterator) => iterator.end(this.leaveBefore(done)), done),
    }
  }

  private use(work: (files: LevelDown, end: Done) => void, done: Done): void {
    void this.take().then((files) => work(files, this.leaveBefore(done)), done)
  }

  private take(): Promise<LevelDown> {
    this.users += 1
    resting.delete(this)
    const files = (this.files ??= this.closed.then(() => openFiles(this.folder)))
    return files.catch((error) => {
      // On a full disk, for one. Whoever asks next tries again.
      this.users -= 1
      if (this.files === files) this.files = undefined
      throw error
    })
  }

  private leaveBefore(done: Done): Done {
    return (...results) => {
      this.users -= 1
      if (this.users === 0) resting.add(this)
      const [longest] = resting
      if (resting.size > mostResting) void longest?.rest()
      done(...results)
    }
  }

  private rest(): Promise<void> {
    resting.delete(this)
    if (this.files) this.closed = this.files.then(closeFiles)
    this.files = undefined
    return this.closed
  }
}

/** Stands in for the storage of a database. Its files are open while somebody uses them, and a little longer. */
export const autoClosingLevel = Object.assign((folder: string) => new AutoClosingLevel(folder), {
  destroy: leveldown.destroy,
})
