import type { DeviceFiles } from '@/platform/DeviceFiles'
import { phoneShell } from '@/platform/shells/phoneShell'

const QUOTA_EXCEEDED = 22
/** The name of a file that nobody reads. */
const TRIAL = 'trial'

const addresses = new Map<string, string>()
/** Those that are open. The browser clears away lost ones all at once: three for each file of a book took 80 ms. */
const folders = new Map<string, FileSystemDirectoryHandle>()

async function openFolder(path: string, create: boolean): Promise<FileSystemDirectoryHandle> {
  if (!path) return navigator.storage.getDirectory()
  const known = folders.get(path)
  if (known) return known
  const [parent, name] = await locate(path, create)
  const folder = await parent.getDirectoryHandle(name, { create })
  folders.set(path, folder)
  return folder
}

async function locate(path: string, create = false): Promise<[FileSystemDirectoryHandle, string]> {
  const end = path.lastIndexOf('/')
  return [await openFolder(path.slice(0, Math.max(end, 0)), create), path.slice(end + 1)]
}

async function createFile(path: string): Promise<[FileSystemDirectoryHandle, FileSystemFileHandle]> {
  const [folder, name] = await locate(path, true)
  return [folder, await folder.getFileHandle(name, { create: true })]
}

async function getFile(path: string): Promise<File> {
  const [folder, name] = await locate(path)
  return (await folder.getFileHandle(name)).getFile()
}

function forget(changed: string): void {
  const isMeant = (path: string): boolean => path === changed || path.startsWith(`${changed}/`)
  for (const [path, address] of addresses) {
    if (!isMeant(path)) continue
    URL.revokeObjectURL(address)
    addresses.delete(path)
  }
  for (const path of folders.keys()) if (isMeant(path)) folders.delete(path)
}

/** Newer browsers tell of a full device without the code. */
const giveCode = (failure: unknown): unknown =>
  Object(failure).name === 'QuotaExceededError'
    ? Object.assign(new Error(String(failure)), { code: QUOTA_EXCEEDED })
    : failure

/** The browser's file store of this site. */
const siteFiles: DeviceFiles = {
  /** Plain http pages and some private windows have no such store, or refuse it; older browsers cannot write to it. */
  async isUsable() {
    try {
      const isWritable = 'createWritable' in FileSystemFileHandle.prototype
      return isWritable && Boolean(await navigator.storage.getDirectory())
    } catch {
      return false
    }
  },
  async open() {
    await navigator.storage.getDirectory()
  },
  /** What browsers tell of the room that is left is the same on every device. */
  async isFull() {
    try {
      await siteFiles.write(TRIAL, new Blob(['x']))
      await siteFiles.remove(TRIAL)
      return false
    } catch (failure) {
      return Object(failure).code === QUOTA_EXCEEDED
    }
  },
  keepForGood: () => navigator.storage.persist(),
  getFile,
  async write(path, data) {
    const [folder, file] = await createFile(path).catch(() => {
      // Another tab has removed the folder.
      folders.clear()
      return createFile(path)
    })
    let writable: FileSystemWritableFileStream | undefined
    try {
      writable = await file.createWritable()
      await writable.write(data)
      await writable.close()
    } catch (failure) {
      // While it is open the file cannot be removed.
      await writable?.abort().catch(() => undefined)
      // The browser makes the name before it looks for room.
      if (!(await file.getFile()).size) await folder.removeEntry(file.name)
      throw giveCode(failure)
    }
    forget(path)
  },
  async remove(path) {
    const [folder, name] = await locate(path)
    await folder.removeEntry(name, { recursive: true })
    forget(path)
  },
  async list(path) {
    const entries = []
    for await (const { name, kind } of (await openFolder(path, false)).values()) {
      entries.push({ name, isFolder: kind === 'directory' })
    }
    return entries
  },
  async getAddress(path) {
    const file = await getFile(path)
    const address = addresses.get(path) ?? URL.createObjectURL(file)
    addresses.set(path, address)
    return address
  },
}

/** The files that the application keeps on the device. */
export const fileSystem: DeviceFiles = phoneShell.getFiles() ?? siteFiles
