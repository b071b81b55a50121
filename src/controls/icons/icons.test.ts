import { expect, test } from 'vitest'
import { getVisiblePixelShareForTest } from '../pictures/getVisiblePixelShareForTest'
import { embedSprite } from './embedSprite'
import { categoryIcons, getCategorySpriteUrl, getIconUrl, icons } from './icons'

const load = async (address: string): Promise<string> => (await fetch(address)).text()
const isPositive = (width: number): boolean => width > 0
const sheets = [
  { name: 'icons', address: getIconUrl('ico-close').replace('#ico-close', ''), ids: Object.keys(icons) },
  { name: 'category icons', address: getCategorySpriteUrl(), ids: Object.keys(categoryIcons) },
]

test.each(sheets)('every icon draws something: $name', async ({ address, ids }) => {
  const sprite = new DOMParser().parseFromString(await load(address), 'image/svg+xml')
  const empty = []
  for (const id of ids) {
    const symbol = sprite.getElementById(id)
    const markup = `<svg xmlns="http://www.w3.org/2000/svg" width="60" height="60">${symbol?.outerHTML ?? ''}<use href="#${id}"/></svg>`
    if ((await getVisiblePixelShareForTest(`data:image/svg+xml,${encodeURIComponent(markup)}`)) < 0.005)
      empty.push(id)
  }
  expect(empty).toEqual([])
})

test.each(sheets)(
  'the address names the content, so that a changed drawing has a new one: $name',
  async ({ address }) => {
    const hash = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(await load(address)))
    const start = Array.from(new Uint8Array(hash).slice(0, 4), (byte) =>
      byte.toString(16).padStart(2, '0'),
    ).join('')
    expect(address).toContain(`-${start}.svg`)
  },
)

test('a page that holds the sprite itself draws its icons', async () => {
  document.body.innerHTML =
    '<div hidden></div><svg><use href="#ico-close"/></svg><svg><use href="#ico-islam"/></svg>'
  const [container, ...drawings] = document.body.children
  if (container) await embedSprite(container)
  const widths = drawings.map((drawing) => drawing.querySelector('use')?.getBBox().width)
  expect(widths).toEqual([expect.toSatisfy(isPositive), expect.toSatisfy(isPositive)])
})
