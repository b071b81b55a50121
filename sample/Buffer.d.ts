/**
 * Repairs `Buffer`, which the types of PouchDB replace with an outdated type that the functions of Node.js don't
 * accept.
 */
interface Buffer<TArrayBuffer extends ArrayBufferLike = ArrayBufferLike> {
  readonly buffer: TArrayBuffer
}
