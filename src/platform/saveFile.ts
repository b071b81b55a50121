const SAVING_TIME = 60_000

/** Hands a file to the reader under a name, whatever server it came from. */
export function saveFile(file: Blob, name: string): void {
  const address = URL.createObjectURL(file)
  const link = document.createElement('a')
  Object.assign(link, { href: address, download: name })
  link.click()
  setTimeout(() => URL.revokeObjectURL(address), SAVING_TIME)
}
