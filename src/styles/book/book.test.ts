import { page } from 'vitest/browser'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { bookFontFaces, fontFaces } from '@/assets/fonts/fontFaces'
import '@/styles/book/book.css'

const TEXT_SIZE = 20

beforeAll(() => page.viewport(1400, 900))

beforeEach(() => {
  document.body.className = ''
})

/** Renders the markup as text of a book, and returns the style of the element with the class "shown". */
function renderInBook(markup: string, bodyClass: string): CSSStyleDeclaration {
  document.body.className = bodyClass
  document.body.innerHTML = `<div class="present-publication"><div class="item" dir="ltr">
    <div class="item-wrapper" dir="ltr">
      <div class="book-content-item" style="font-size: ${TEXT_SIZE}px">${markup}</div>
    </div></div></div>`
  return getComputedStyle(document.querySelector('.shown') ?? document.body)
}

test('the stylesheet loads the book fonts from the same files that are downloaded for offline reading', () => {
  const rules = [...document.styleSheets].flatMap((sheet) => [...sheet.cssRules])
  const declared = rules
    .filter((rule) => rule instanceof CSSFontFaceRule)
    .map(({ style }) => [
      style.getPropertyValue('font-family').replace(/['"]/g, ''),
      // The last file is the complete font. A file before it can contain only a part of it.
      style
        .getPropertyValue('src')
        .match(/[^/]+\.\w+(?=['"]?\))/g)
        ?.at(-1),
    ])
  const expected = [...bookFontFaces.keys(), 'Amiri', 'Garamond1689', 'Gentium'].map((family) => [
    family,
    /[^/]+(?=\))/.exec(fontFaces.get(family)?.src ?? '')?.[0],
  ])
  expect(declared).toEqual(expected)
})

test.each([
  ['global-qor', '<div class="shown yrn-title yrn-subtitle yrn-small">', 1.28],
  ['global-qor', '<div class="shown yrn-title yrn-copyright yrn-small">', 2.4],
  ['global-qor', '<div class="shown yrn-header yrn-h1 yrn-medium">', 0.9],
  ['global-qor', '<h3 class="shown yrn-header yrn-h3 yrn-xx-large">', 1.2325],
  ['global-qor', '<div class="shown yrn-header yrn-h2 yrn-subhead yrn-small">', 38 / TEXT_SIZE],
  ['global-qor', '<div class="shown yrn-header yrn-h3 yrn-subhead yrn-small">', 1.16],
  ['global-vorla', '<h2 class="shown yrn-header yrn-h2">', 1.7],
  ['global-vorla', '<h2 class="shown yrn-header yrn-h2 yrn-large">', 1.595],
  ['global-vorla', '<div class="shown yrn-title">', 1],
])('with the class "%s", the font size of %s is %f times that of the text', (edition, markup, factor) => {
  const { fontSize } = renderInBook(markup, `yrn-book-styles ${edition}`)
  expect(parseFloat(fontSize)).toBeCloseTo(factor * TEXT_SIZE, 1)
})

test.each(['android', 'ios', 'osx', 'linux', 'windows'])(
  'the large first letter of a chapter is not shown twice on %s',
  (system) => {
    const bodyClass = `yrn-book-styles global-qor sw-user-agent-${system}`
    const green = 'rgb(85, 107, 47)'
    const hidden = 'rgba(0, 0, 0, 0)'
    expect(renderInBook('<p><span class="shown yrn-first-letter">A</span></p>', bodyClass).color).toBe(green)
    const withCopy = '<span class="yrn-first-letter"><span class="shown" dropcap-dummy="A">A</span></span>'
    expect(renderInBook(`<p>${withCopy}</p>`, bodyClass).color).toBe(hidden)
    const copy = getComputedStyle(document.querySelector('.shown') ?? document.body, '::after')
    expect([copy.content, copy.color]).toEqual(['"A"', green])
  },
)

test('on a wide page, the space for margin notes is added next to the text without moving it', async () => {
  const measure = async (width: number): Promise<[widest: number, left: number | undefined]> => {
    await page.viewport(width, 900)
    const { maxWidth } = getComputedStyle(document.querySelector('.item') ?? document.body)
    return [parseFloat(maxWidth), document.querySelector('p')?.getBoundingClientRect().left]
  }
  document.body.className = 'qor-book-styles'
  document.body.style.margin = '0'
  document.body.innerHTML = `<div class="book-scroll-block margin-notes-on" style="--reading-area-wrapper: 934px">
    <div class="book-scroll-class"><div class="item"><div class="item-wrapper"><div class="book-content-item">
      <p>Text</p>
    </div></div></div></div></div>`
  const [narrow, before] = await measure(1364)
  const [wide, after] = await measure(1366)
  expect(wide - narrow).toBe(436)
  expect(after).toBe((before ?? 0) + 1)
})
