/** The reason why a publication did not open. */
export interface OpenError {
  /** One of `ErrorTypes` or `BookScrollEvents`. */
  type?: string
  /** One of `FileErrorCodes`. */
  code?: number
  stack?: string
  message?: string
}
