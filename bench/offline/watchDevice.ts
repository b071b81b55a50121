export interface DeviceWatch {
  /** The files of the device that were opened since the last question, as "folder/name". */
  takeOpened: () => string[]
  /** Forgets what was stored until now. */
  beginStoring: () => void
  countStored: () => number
  /** How often the server was asked for what had been stored. */
  countRepeated: () => number
}

declare global {
  interface Window {
    device: DeviceWatch
  }
}

/** Runs in the page before the application, so it uses nothing from outside itself. */
export function watchDevice(): void {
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
      // Who asks for the file map asks for news.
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
    takeOpened: () => opened.splice(0),
    beginStoring: () => stored.clear(),
    countStored: () => stored.size,
    countRepeated: () => repeated,
  }
}
