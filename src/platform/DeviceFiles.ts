/**
 * The files on the device, by paths such as "folder/name". Errors have a `code`: 8 if the file does not exist, 10 or 22
 * if the device is full. The phone package implements this interface, too, so its names must not change.
 */
export interface DeviceFiles {
  isUsable(): Promise<boolean>
  /** Requests the storage space that the application needs. */
  open(): Promise<void>
  /** Whether nothing can be written. Only needed where `open` succeeds on a full device. */
  isFull?(): Promise<boolean>
  /** Requests that the browser never deletes the files to free space. Some browsers show a question to the user. */
  keepForGood?(): Promise<unknown>
  /** Returns a file whose content is not loaded yet. Only the parts that are read are loaded. */
  getFile(path: string): Promise<File>
  /** Creates missing folders. The previous version of the file can be read until the new one is complete. */
  write(path: string, data: Blob): Promise<void>
  /** Deletes a file, or a folder with its content. */
  remove(path: string): Promise<void>
  list(folder: string): Promise<{ name: string; isFolder: boolean }[]>
  /** Returns a URL for the file. It is valid until the file is written again or deleted. */
  getAddress(path: string): Promise<string>
}
