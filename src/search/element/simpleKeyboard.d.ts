/** A fourth of the default entry, which also serves browsers that the application does not. */
declare module 'simple-keyboard/build/index.modern.esm.js' {
  export { SimpleKeyboard as default } from 'simple-keyboard'
}
