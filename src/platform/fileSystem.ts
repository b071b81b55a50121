import type { DeviceFiles } from '@/platform/DeviceFiles'
import { phoneShell } from '@/platform/shells/phoneShell'

const QUOTA_EXCEEDED = 22

const addresses = new Map<string, string>()

async function locate(path: string, create = false): Promise<[FileSystemDirectoryHandle, string]> {
  const folders = path.split('/').filter(Boolean)
  const name = folders.pop() ?? ''
  let folder = await navigator.storage.getDirectory()
  for (const step of folders) folder = await folder.getDirectoryHandle(step, { create })
  return [folder, name]
}

async function getFile(path: string): Promise<File> {
  const [folder, name] = await locate(path)
  return (await folder.getFileHandle(name)).getFile()
}

function forgetAddresses(changed: string): void {
  for (const [path, address] of addresses) {
    if (path !== changed && !path.startsWith(`${changed}/`)) continue
    URL.revokeObjectURL(address)
    addresses.delete(path)
  }
}

/** Newer browsers tell of a full device without the code. */
const giveCode = (failure: unknown): unknown =>
  Object(failure).name === 'QuotaExceededError'
    ? Object.assign(new Error(String(failure)), { code: QUOTA_EXCEEDED })
    : failure

/** The browser's file store of this site. */
const siteFiles: DeviceFiles = {
  /** Plain http pages and some private windows have no such store, or refuse it. */
  async isUsable() {
    try {
      return Boolean(await navigator.storage.getDirectory())
    } catch {
      return false
    }
  },
  async open() {
    await navigator.storage.getDirectory()
  },
  keepForGood: () => navigator.storage.persist(),
  getFile,
  async write(path, data) {
    const [folder, name] = await locate(path, true)
    const file = await folder.getFileHandle(name, { create: true })
    let writable: FileSystemWritableFileStream | undefined
    try {
      writable = await file.createWritable()
      await writable.write(data)
      await writable.close()
    } catch (failure) {
      // While it is open the file cannot be removed.
      await writable?.abort().catch(() => undefined)
      // The browser makes the name before it looks for room.
      if (!(await file.getFile()).size) await folder.removeEntry(name)
      throw giveCode(failure)
    }
    forgetAddresses(path)
  },
  async remove(path) {
    const [folder, name] = await locate(path)
    await folder.removeEntry(name, { recursive: true })
    forgetAddresses(path)
  },
  async list(path) {
    const [parent, name] = await locate(path)
    const entries = []
    for await (const { name: entry, kind } of (await parent.getDirectoryHandle(name)).values()) {
      entries.push({ name: entry, isFolder: kind === 'directory' })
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
