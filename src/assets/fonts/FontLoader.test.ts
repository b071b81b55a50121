import { expect, test } from 'vitest'
import { FontLoader } from '@/assets/fonts/FontLoader'
import { fontFaces } from '@/assets/fonts/fontFaces'

test('all fonts can be loaded', async () => {
  const faces = await FontLoader.downloadFonts([...fontFaces.keys()])
  expect(faces.map(({ status }) => status)).toEqual(Array(12).fill('loaded'))
  expect(faces.filter(({ weight }) => weight !== 'normal').map(({ family }) => family)).toEqual(['MarcoPolo'])
  expect(FontLoader.getBookFontNames()).toHaveLength(8)
  await expect(FontLoader.downloadFonts(['Cabin', 'unknown'])).rejects.toThrow('unknown')
})

test('loadFonts makes a font available to the page', async () => {
  const { cssText } = FontLoader.getFontsStyles(['Garamond1689', 'unknown'])
  expect(cssText.match(/@font-face/g)).toHaveLength(1)
  FontLoader.loadFonts(['Garamond1689'])
  expect(await document.fonts.load('16px Garamond1689')).toHaveLength(1)
})
