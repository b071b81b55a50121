import { FileErrorCodes } from '@/core/constants/files/FileErrorCodes'

const names = new Map<number, string>(Object.entries(FileErrorCodes).map(([name, code]) => [code, name]))

export interface FileSystemError extends Error {
  code?: number
}

/** A failure of the device, with what was tried. */
export function createFileSystemError(failure: unknown, context: string): FileSystemError {
  const { code, message = '' } = (failure ?? {}) as Partial<FileSystemError>
  const name = names.get(code ?? NaN)
  const kind = name ? `${name}. ` : `Unknown FS Error. ${code ?? ''}`
  return Object.assign(new Error(`${kind}${context}${message}`), code === undefined ? {} : { code })
}
