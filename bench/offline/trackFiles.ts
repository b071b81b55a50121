export interface FileTracker {
  /** Returns the files that were read from the device since the last call, as "folder/name". */
  consumeOpenedFiles: () => string[]
  /** Starts counting the stored files from 0. The files themselves stay on the device. */
  resetStoredFiles: () => void
  countStoredFiles: () => number
  /** Returns how often a file was requested from the server although it was already stored. */
  countRepeatedDownloads: () => number
}

declare global {
  interface Window {
    fileTracker: FileTracker
  }
}

/** Runs in the page before the application, so it can't use variables or imports of this file. */
export function trackFiles(): void {
  const openedFiles: string[] = []
  const storedNames = new Set<string>()
  let repeatedDownloads = 0

  const folders = new WeakMap<FileSystemFileHandle, string>()
  const { getFileHandle } = FileSystemDirectoryHandle.prototype
  FileSystemDirectoryHandle.prototype.getFileHandle = async function (...args) {
    const file = await getFileHandle.apply(this, args)
    folders.set(file, this.name)
    return file
  }
  const { getFile, createWritable } = FileSystemFileHandle.prototype
  FileSystemFileHandle.prototype.getFile = function (...args) {
    openedFiles.push(`${folders.get(this)}/${this.name}`)
    return getFile.apply(this, args)
  }
  FileSystemFileHandle.prototype.createWritable = async function (...args) {
    const writable = await createWritable.apply(this, args)
    const close = writable.close.bind(writable)
    writable.close = async () => {
      await close()
      // The file map is left out: it is requested again to check for updates, so that is not a repeated download.
      if (this.name !== 'publication.json') storedNames.add(this.name)
    }
    return writable
  }
  const { fetch } = window
  window.fetch = (url, ...args) => {
    const [path = ''] = String(url).split('?')
    if (storedNames.has(path.split('/').at(-1) ?? '')) repeatedDownloads += 1
    return fetch(url, ...args)
  }

  window.fileTracker = {
    consumeOpenedFiles: () => openedFiles.splice(0),
    resetStoredFiles: () => storedNames.clear(),
    countStoredFiles: () => storedNames.size,
    countRepeatedDownloads: () => repeatedDownloads,
  }
}
