export interface DeviceWatch {
  /** The files of the device that were opened since the last question, by their names. */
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

  const { getFile, createWritable } = FileSystemFileHandle.prototype
  FileSystemFileHandle.prototype.getFile = function (...args) {
    opened.push(this.name)
    return getFile.apply(this, args)
  }
  FileSystemFileHandle.prototype.createWritable = function (...args) {
    // Who asks for the file map asks for news.
    if (this.name !== 'publication.json') stored.add(this.name)
    return createWritable.apply(this, args)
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
