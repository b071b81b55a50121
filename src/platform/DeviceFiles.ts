/** Files by paths such as "folder/name". Failures carry a `code`: 8 for what is not there, 10 and 22 for no space. */
export interface DeviceFiles {
  isUsable(): Promise<boolean>
  /** Asks for the space that the application needs. */
  open(): Promise<void>
  /** Whether nothing more can be written, for those that open all the same. */
  isFull?(): Promise<boolean>
  /** Asks that nothing is cleared when the device needs room; some browsers ask the user. */
  keepForGood?(): Promise<unknown>
  /** Its bytes are read when it, or a slice of it, is read. */
  getFile(path: string): Promise<File>
  /** Creates the folders; an older file stays readable until the new one is complete. */
  write(path: string, data: Blob): Promise<void>
  /** A folder with all that lies in it. */
  remove(path: string): Promise<void>
  list(folder: string): Promise<{ name: string; isFolder: boolean }[]>
  /** Under which the page can load the file; good until the file is written again or removed. */
  getAddress(path: string): Promise<string>
}
