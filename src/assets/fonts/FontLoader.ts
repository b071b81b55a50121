import { bookFontFaces, type FontFaceEntry, fontFaces } from '@/assets/fonts/fontFaces'

interface StyleRecord {
  hid?: string
  cssText: string
  type: 'text/css'
}

const createRule = ({ fontFamily, src, fontWeight, fontStyle }: FontFaceEntry): string =>
  `@font-face { font-family: "${fontFamily}"; src: ${src}; font-weight: ${fontWeight}; font-style: ${fontStyle}; }`

async function downloadFont(name: string): Promise<FontFace> {
  const face = fontFaces.get(name)
  if (!face) throw new Error(`There is no font ${name}`)
  const { fontFamily, src, fontStyle, fontWeight } = face
  return new FontFace(fontFamily, src, { style: fontStyle, weight: fontWeight }).load()
}

function getFontsStyles(names: string[] = [], id?: string): StyleRecord {
  const faces = names.flatMap((name) => fontFaces.get(name) ?? [])
  return { hid: id, cssText: faces.map(createRule).join('\n'), type: 'text/css' }
}

/** Loads the fonts in which books can be shown. */
export const FontLoader = {
  getBookFontNames: (): string[] => [...bookFontFaces.keys()],
  /** Loads fonts without using them. The service worker then stores them, so that they are available offline. */
  downloadFonts: (names: string[] = []): Promise<FontFace[]> => Promise.all(names.map(downloadFont)),
  getFontsStyles,
  /** Makes fonts available to the page. */
  loadFonts(names: string[]): void {
    const { cssText, type } = getFontsStyles(names)
    document.body.append(Object.assign(document.createElement('style'), { type, textContent: cssText }))
  },
}
