import { FileErrorCodes } from '@/core/constants/files/FileErrorCodes'

const codeNames = new Map<number, string>(Object.entries(FileErrorCodes).map(([name, code]) => [code, name]))

export interface FileSystemError extends Error {
  code?: number
}

/** Creates an error with the code of the failure. `context` says which operation has failed. */
export function createFileSystemError(failure: unknown, context: string): FileSystemError {
  const { code, message = '' } = (failure ?? {}) as Partial<FileSystemError>
  const name = codeNames.get(code ?? NaN)
  const kind = name ? `${name}. ` : `Unknown FS Error. ${code ?? ''}`
  return Object.assign(new Error(`${kind}${context}${message}`), code === undefined ? {} : { code })
}
