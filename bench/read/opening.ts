/** Functions that run in a page, so they use nothing from outside themselves. All times are in ms. */

/** What a page sends while it is left keeps Playwright's own wait for the network from ending. */
export const isQuiet = (): boolean =>
  performance.getEntriesByType('resource').every((entry) => {
    const { responseEnd } = entry as PerformanceResourceTiming
    return performance.now() - responseEnd > 700
  })

/** From a press on the element to the first frame with text of the book. */
export async function pressForText(element: HTMLElement | SVGElement): Promise<number> {
  const isOnScreen = (item: Element): boolean => {
    const { top, bottom } = item.getBoundingClientRect()
    return top < innerHeight && bottom > top && Boolean(item.textContent.trim())
  }
  const start = performance.now()
  element.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }))
  while (![...document.querySelectorAll('.book-content-item')].some(isOnScreen)) {
    await new Promise(requestAnimationFrame)
  }
  return performance.now() - start
}

/** What no reader can do without: the file map, then the lists, then the bytes of a screen of text. */
export async function openBarePage(id: string): Promise<number> {
  const SCREEN = 24
  const files = `/server/files/${id}`
  const read = async (path: string) => (await fetch(`${files}/${path}`)).json()
  const start = performance.now()
  const { map } = await read(`publication.json?_=${Date.now()}`)
  const [index] = await Promise.all([read(map['index.json']), read(map['meta.json'])])
  const paragraphs = (Object.values(index) as { start: number; offset: number }[]).slice(0, SCREEN)
  const end = paragraphs.reduce((sum, { offset }) => sum + offset, 0)
  const headers = { Range: `bytes=0-${end - 1}` }
  const text = await (await fetch(`/server/chunked/${id}/${map['content.html']}`, { headers })).text()
  document.body.innerHTML = `<main style="width: 600px; font: 20px/1.45 serif">${text}</main>`
  document.body.getBoundingClientRect()
  await new Promise(requestAnimationFrame)
  return performance.now() - start
}

/** From the navigation to the first frame with such an element, its text or its picture included. */
export async function awaitFirst(selector: string): Promise<number> {
  const isThere = (item: Element): boolean =>
    item instanceof HTMLImageElement ? item.naturalWidth > 0 : Boolean(item.textContent.trim())
  while (![...document.querySelectorAll(selector)].some(isThere)) await new Promise(requestAnimationFrame)
  return performance.now()
}

/** From the navigation to the first frame in which all such pictures on the screen have come. */
export async function awaitInView(selector: string): Promise<number> {
  const isInView = (picture: Element): boolean => {
    const { top, bottom, left, right } = picture.getBoundingClientRect()
    return bottom > top && bottom > 0 && top < innerHeight && right > 0 && left < innerWidth
  }
  const haveCome = (pictures: HTMLImageElement[]): boolean =>
    pictures.length > 0 && pictures.every(({ naturalWidth }) => naturalWidth > 0)
  while (!haveCome([...document.querySelectorAll<HTMLImageElement>(selector)].filter(isInView))) {
    await new Promise(requestAnimationFrame)
  }
  return performance.now()
}

/** From the navigation to the press on such a button, as soon as it takes one. */
export async function pressFirst(selector: string): Promise<number> {
  const find = () => document.querySelector<HTMLElement>(`${selector}:not([aria-disabled])`)
  while (!find()) await new Promise(requestAnimationFrame)
  find()?.click()
  return performance.now()
}

/** From the navigation to the first frame in which something was heard. */
export async function awaitVoice(selector: string): Promise<number> {
  const isHeard = ({ played }: HTMLMediaElement): boolean => played.length > 0
  while (![...document.querySelectorAll<HTMLMediaElement>(selector)].some(isHeard)) {
    await new Promise(requestAnimationFrame)
  }
  return performance.now()
}
