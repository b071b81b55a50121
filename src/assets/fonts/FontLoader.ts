import { bookFontFaces, type FontFaceEntry, fontFaces } from '@/assets/fonts/fontFaces'
import { fetchResponse } from '@/data/fetchResponse'

/** Describes a `<style>` element. */
interface StyleRecord {
  /** The id that the caller has chosen for the element. */
  hid?: string
  cssText: string
  type: 'text/css'
}

const createFontFaceRule = ({ fontFamily, src, fontWeight, fontStyle }: FontFaceEntry): string =>
  `@font-face { font-family: "${fontFamily}"; src: ${src}; font-weight: ${fontWeight}; font-style: ${fontStyle}; }`

/**
 * Downloads the file of a font with low priority, so that a book which the user opens in the meantime arrives first.
 * Uses `fetchResponse`, so that `HttpClient` knows that data is arriving. Otherwise it could take a slow connection for
 * a lost one.
 */
async function fetchFont({ url }: FontFaceEntry): Promise<ArrayBuffer> {
  const request = { url, responseType: 'arraybuffer', priority: 'low', filePurpose: 'download' } as const
  return (await fetchResponse<ArrayBuffer>(request, new AbortController().signal)).data
}

async function downloadFont(name: string): Promise<FontFace> {
  const face = fontFaces.get(name)
  if (!face) throw new Error(`There is no font ${name}`)
  const { fontFamily, src, fontStyle, fontWeight } = face
  // If the page was opened from a file, `fetch` fails, but the browser can load the font from its URL.
  const source = await fetchFont(face).catch(() => src)
  return new FontFace(fontFamily, source, { style: fontStyle, weight: fontWeight }).load()
}

/** Returns the styles that make these fonts available to a page. Ignores unknown names. */
function getFontsStyles(names: string[] = [], id?: string): StyleRecord {
  const faces = names.flatMap((name) => fontFaces.get(name) ?? [])
  return { hid: id, cssText: faces.map(createFontFaceRule).join('\n'), type: 'text/css' }
}

/**
 * Loads the fonts in which books can be shown. `getFontsStyles` and `loadFonts` are not used at present, because the
 * application's stylesheets declare the fonts of books.
 */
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
