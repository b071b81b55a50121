export interface FontFaceEntry {
  fontFamily: string
  url: string
  /** Value of the CSS descriptor `src`. */
  src: string
  fontStyle: 'normal'
  fontWeight: string
}

function createFace(fontFamily: string, file: string, fontWeight = 'normal'): [string, FontFaceEntry] {
  const url = new URL(`fonts/${file}`, document.baseURI).href
  return [fontFamily, { fontFamily, url, src: `url(${url})`, fontStyle: 'normal', fontWeight }]
}

/** The fonts for the text of books, by family. */
export const bookFontFaces: ReadonlyMap<string, FontFaceEntry> = new Map([
  createFace('Garamond1689', 'Garamond1689.otf'),
  createFace('MarcoPolo', 'MarcoPolo.woff', '300'),
  createFace('GoudyHandtooled', 'GoudyHandtooled.otf'),
  createFace('Dyslexic', 'OpenDyslexic-Regular.otf'),
  createFace('Cabin', 'Cabin-Regular_dot.otf'),
  createFace('Gentium', 'GentiumPlus-R.woff2'),
  createFace('Sanchez', 'Sanchez-Regular_dot.otf'),
  createFace('Romantik', 'Romantik.otf'),
])

/** All fonts that the application can load, by family. */
export const fontFaces: ReadonlyMap<string, FontFaceEntry> = new Map([
  ...bookFontFaces,
  createFace('Amiri', 'Amiri.woff2'),
  createFace('ArnoPro', 'ArnoPro.ttf'),
  createFace('CabinBold', 'Cabin-Bold_dot.otf'),
  createFace('Typewriter', 'SpecialElite-webfont.woff'),
])
