/** This file is much smaller than the main file of the package, which also supports older browsers. */
declare module 'simple-keyboard/build/index.modern.esm.js' {
  export { SimpleKeyboard as default } from 'simple-keyboard'
}
