export interface FileTracker {
  /** Returns the files that were read from the device since the last call, as "folder/name". */
  takeOpenedFiles: () => string[]
  /** Resets the list of stored files. */
  resetStoredFiles: () => void
  countStoredFiles: () => number
  /** Returns how often a file was requested from the server although it was already stored. */
  countRepeatedDownloads: () => number
}

declare global {
  interface Window {
    device: FileTracker
  }
}

/** Runs in the page before the application, so it can't use variables or imports of this file. */
export function trackFiles(): void {
  const opened: string[] = []
  const stored = new Set<string>()
  let repeated = 0

  const folders = new WeakMap<FileSystemFileHandle, string>()
  const { getFileHandle } = FileSystemDirectoryHandle.prototype
  FileSystemDirectoryHandle.prototype.getFileHandle = async function (...args) {
    const file = await getFileHandle.apply(this, args)
    folders.set(file, this.name)
    return file
  }
  const { getFile, createWritable } = FileSystemFileHandle.prototype
  FileSystemFileHandle.prototype.getFile = function (...args) {
    opened.push(`${folders.get(this)}/${this.name}`)
    return getFile.apply(this, args)
  }
  FileSystemFileHandle.prototype.createWritable = async function (...args) {
    const writable = await createWritable.apply(this, args)
    const close = writable.close.bind(writable)
    writable.close = async () => {
      await close()
      // The file map is requested again to check for updates.
      if (this.name !== 'publication.json') stored.add(this.name)
    }
    return writable
  }
  const { fetch } = window
  window.fetch = (address, ...args) => {
    const [path = ''] = String(address).split('?')
    if (stored.has(path.split('/').at(-1) ?? '')) repeated += 1
    return fetch(address, ...args)
  }

  window.device = {
    takeOpenedFiles: () => opened.splice(0),
    resetStoredFiles: () => stored.clear(),
    countStoredFiles: () => stored.size,
    countRepeatedDownloads: () => repeated,
  }
}
