/** The types of PouchDB declare an older Buffer over this one, and then no function of Node.js takes it as bytes. */
interface Buffer<TArrayBuffer extends ArrayBufferLike = ArrayBufferLike> {
  readonly buffer: TArrayBuffer
}
