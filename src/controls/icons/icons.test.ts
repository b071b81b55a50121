/*
 * Checks that the icons can really be seen, both from the sprite files and from a sprite embedded
 * in the page, and that the file names follow the content.
 */
import { expect, test } from 'vitest'
import { getVisiblePixelShareForTest } from '../pictures/getVisiblePixelShareForTest'
import { embedSprite } from './embedSprite'
import { categoryIcons, getCategorySpriteUrl, getIconUrl, icons } from './icons'

const loadText = async (url: string): Promise<string> => (await fetch(url)).text()
const isPositive = (width: number): boolean => width > 0
/**
 * The URL of an icon is that of its sprite plus a fragment, so the file remains without it.
 */
const sprites = [
  { name: 'icons', url: getIconUrl('ico-close').replace('#ico-close', ''), ids: Object.keys(icons) },
  { name: 'category icons', url: getCategorySpriteUrl(), ids: Object.keys(categoryIcons) },
]

test.each(sprites)('every icon in the sprite $name is visible', async ({ url, ids }) => {
  const sprite = new DOMParser().parseFromString(await loadText(url), 'image/svg+xml')
  const empty = []
  for (const id of ids) {
    const symbol = sprite.getElementById(id)
    const markup = `<svg xmlns="http://www.w3.org/2000/svg" width="60" height="60">${symbol?.outerHTML ?? ''}<use href="#${id}"/></svg>`
    // An icon without a symbol leaves the picture empty, so it is reported too. Collecting the ids
    // shows all failures at once.
    if ((await getVisiblePixelShareForTest(`data:image/svg+xml,${encodeURIComponent(markup)}`)) < 0.005)
      empty.push(id)
  }
  expect(empty).toEqual([])
})

test.each(sprites)('the URL of the sprite $name contains the hash of its content', async ({ url }) => {
  const hash = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(await loadText(url)))
  // Four bytes give the 8 digits that `getFileName` uses. Without padding, a byte such as 10 would
  // become "a" instead of "0a".
  const hashStart = Array.from(new Uint8Array(hash).slice(0, 4), (byte) =>
    byte.toString(16).padStart(2, '0'),
  ).join('')
  expect(url).toContain(`-${hashStart}.svg`)
})

test('icons are visible in a page with an embedded sprite', async () => {
  // These references have no file name, so they find their icons only in the page itself.
  document.body.innerHTML =
    '<div hidden></div><svg><use href="#ico-close"/></svg><svg><use href="#ico-islam"/></svg>'
  const [container, ...images] = document.body.children
  if (container) await embedSprite(container)
  const widths = images.map((image) => image.querySelector('use')?.getBBox().width)
  expect(widths).toEqual([expect.toSatisfy(isPositive), expect.toSatisfy(isPositive)])
})
