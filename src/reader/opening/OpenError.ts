/** Why a publication did not open: a kind of the reader's own, or the code of a file error. */
export interface OpenError {
  type?: string
  code?: number
  stack?: string
  message?: string
}
