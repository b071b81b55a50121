import type { DeviceFiles } from '@/platform/DeviceFiles'
import { phoneShell } from '@/platform/shells/phoneShell'

const QUOTA_EXCEEDED = 22
/** The name of the file with which `isFull` tests whether the device is full. */
const TEST_FILE = 'trial'

/** The blob URLs of files, by path. */
const fileUrls = new Map<string, string>()
/**
 * Open folders, by path. They are reused: when three were opened for each file of a book, the garbage collection
 * blocked the page for 80 ms.
 */
const folders = new Map<string, FileSystemDirectoryHandle>()

/** Splits "a/b/name" into the folder "a/b" and the name. For a path without "/", the folder is "", the top folder. */
function splitPath(path: string): { parentPath: string; name: string } {
  const lastSlash = path.lastIndexOf('/')
  return { parentPath: path.slice(0, Math.max(lastSlash, 0)), name: path.slice(lastSlash + 1) }
}

/** Opens a folder. Rejects if it does not exist, unless `create` is true. */
async function openFolder(path: string, { create } = { create: false }): Promise<FileSystemDirectoryHandle> {
  if (!path) return navigator.storage.getDirectory()
  const openedFolder = folders.get(path)
  if (openedFolder) return openedFolder
  const { parentPath, name } = splitPath(path)
  const parent = await openFolder(parentPath, { create })
  const folder = await parent.getDirectoryHandle(name, { create })
  folders.set(path, folder)
  return folder
}

/** Creates an empty file if it does not exist, and missing folders. Returns the file and its folder. */
async function createFile(
  path: string,
): Promise<{ folder: FileSystemDirectoryHandle; file: FileSystemFileHandle }> {
  const { parentPath, name } = splitPath(path)
  const folder = await openFolder(parentPath, { create: true })
  return { folder, file: await folder.getFileHandle(name, { create: true }) }
}

async function getFile(path: string): Promise<File> {
  const { parentPath, name } = splitPath(path)
  const folder = await openFolder(parentPath)
  return (await folder.getFileHandle(name)).getFile()
}

/** Removes the URLs and open folders of a changed or deleted path, and of everything in it. */
function removeFromCaches(changedPath: string): void {
  const isAffected = (path: string): boolean => path === changedPath || path.startsWith(`${changedPath}/`)
  for (const [path, url] of fileUrls) {
    if (!isAffected(path)) continue
    URL.revokeObjectURL(url)
    fileUrls.delete(path)
  }
  for (const path of folders.keys()) if (isAffected(path)) folders.delete(path)
}

/** Adds the `code` that `DeviceFiles` promises. In newer browsers, the error of a full device has none. */
const addQuotaCode = (error: unknown): unknown =>
  Object(error).name === 'QuotaExceededError'
    ? Object.assign(new Error(String(error)), { code: QUOTA_EXCEEDED })
    : error

/** The files that the browser stores for this website. */
const browserFiles: DeviceFiles = {
  /** False on http pages, in some private windows, and in older browsers, which cannot write files. */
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
  /** Writes a test file, because the free space that browsers report is not the real one. */
  async isFull() {
    try {
      await browserFiles.write(TEST_FILE, new Blob(['x']))
      await browserFiles.remove(TEST_FILE)
      return false
    } catch (error) {
      return Object(error).code === QUOTA_EXCEEDED
    }
  },
  keepForGood: () => navigator.storage.persist(),
  getFile,
  async write(path, data) {
    const { folder, file } = await createFile(path).catch(() => {
      // Another tab can have deleted the open folder, so this creates it again. Only writing needs a second attempt:
      // the files in a deleted folder cannot be read or deleted anyway.
      folders.clear()
      return createFile(path)
    })
    let writable: FileSystemWritableFileStream | undefined
    try {
      writable = await file.createWritable()
      await writable.write(data)
      await writable.close()
    } catch (error) {
      // Closes the file, because an open file cannot be deleted.
      await writable?.abort().catch(() => undefined)
      // Deletes the empty file that the browser has created before it noticed that the device is full.
      if (!(await file.getFile()).size) await folder.removeEntry(file.name)
      throw addQuotaCode(error)
    }
    removeFromCaches(path)
  },
  async remove(path) {
    const { parentPath, name } = splitPath(path)
    const folder = await openFolder(parentPath)
    await folder.removeEntry(name, { recursive: true })
    removeFromCaches(path)
  },
  async list(path) {
    const entries = []
    for await (const { name, kind } of (await openFolder(path)).values()) {
      entries.push({ name, isFolder: kind === 'directory' })
    }
    return entries
  },
  async getAddress(path) {
    // Also needed for a known URL: this must fail if another tab has deleted the file.
    const file = await getFile(path)
    const url = fileUrls.get(path) ?? URL.createObjectURL(file)
    fileUrls.set(path, url)
    return url
  },
}

/** The files that the application stores on the device. */
export const fileSystem: DeviceFiles = phoneShell.getFiles() ?? browserFiles
