/** We import this build because it is much smaller than the main one, which also supports older browsers. */
declare module 'simple-keyboard/build/index.modern.esm.js' {
  export { SimpleKeyboard as default } from 'simple-keyboard'
}
