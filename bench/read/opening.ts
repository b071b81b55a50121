// These functions run in the page, so they can't use variables or imports of this file. All times are in ms.

/**
 * Whether no response has arrived for 700 ms. Playwright's own `networkidle` doesn't work here, because requests that a
 * page sends while the user leaves it never end.
 */
export const isNetworkIdle = (): boolean =>
  performance.getEntriesByType('resource').every((entry) => {
    const { responseEnd } = entry as PerformanceResourceTiming
    return performance.now() - responseEnd > 700
  })

/** Clicks the element. Returns the time until the first frame with text of the book. */
export async function measureClickToText(element: HTMLElement | SVGElement): Promise<number> {
  const isTextVisible = (item: Element): boolean => {
    const { top, bottom } = item.getBoundingClientRect()
    return top < innerHeight && bottom > top && Boolean(item.textContent.trim())
  }
  const start = performance.now()
  element.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }))
  while (![...document.querySelectorAll('.book-content-item')].some(isTextVisible)) {
    await new Promise(requestAnimationFrame)
  }
  return performance.now() - start
}

/**
 * Loads the minimum that is necessary to show a book, and returns the time: the file map, then the index and the
 * description of the book, then the text of one screen.
 */
export async function measurePlainPage(id: string): Promise<number> {
  const PARAGRAPHS_ON_SCREEN = 24
  const files = `/server/files/${id}`
  const fetchJson = async (path: string) => (await fetch(`${files}/${path}`)).json()
  const start = performance.now()
  const { map } = await fetchJson(`publication.json?_=${Date.now()}`)
  const [index] = await Promise.all([fetchJson(map['index.json']), fetchJson(map['meta.json'])])
  const paragraphs = (Object.values(index) as { start: number; offset: number }[]).slice(
    0,
    PARAGRAPHS_ON_SCREEN,
  )
  const end = paragraphs.reduce((sum, { offset }) => sum + offset, 0)
  const headers = { Range: `bytes=0-${end - 1}` }
  const text = await (await fetch(`/server/chunked/${id}/${map['content.html']}`, { headers })).text()
  document.body.innerHTML = `<main style="width: 600px; font: 20px/1.45 serif">${text}</main>`
  document.body.getBoundingClientRect()
  await new Promise(requestAnimationFrame)
  return performance.now() - start
}

/** Returns the time from the navigation to the first frame that shows a matching element with its text or image. */
export async function measureTimeToElement(selector: string): Promise<number> {
  const hasContent = (item: Element): boolean =>
    item instanceof HTMLImageElement ? item.naturalWidth > 0 : Boolean(item.textContent.trim())
  while (![...document.querySelectorAll(selector)].some(hasContent)) await new Promise(requestAnimationFrame)
  return performance.now()
}

/** Returns the time from the navigation to the first frame in which all visible matching images have loaded. */
export async function measureTimeToImages(selector: string): Promise<number> {
  const isVisible = (image: Element): boolean => {
    const { top, bottom, left, right } = image.getBoundingClientRect()
    return bottom > top && bottom > 0 && top < innerHeight && right > 0 && left < innerWidth
  }
  const areLoaded = (images: HTMLImageElement[]): boolean =>
    images.length > 0 && images.every(({ naturalWidth }) => naturalWidth > 0)
  while (!areLoaded([...document.querySelectorAll<HTMLImageElement>(selector)].filter(isVisible))) {
    await new Promise(requestAnimationFrame)
  }
  return performance.now()
}

/** Clicks the first matching button as soon as it is enabled. Returns the time from the navigation to the click. */
export async function clickWhenEnabled(selector: string): Promise<number> {
  const findButton = () => document.querySelector<HTMLElement>(`${selector}:not([aria-disabled])`)
  while (!findButton()) await new Promise(requestAnimationFrame)
  findButton()?.click()
  return performance.now()
}

/** Returns the time from the navigation to the first frame in which a matching element has played audio. */
export async function measureTimeToAudio(selector: string): Promise<number> {
  const hasPlayed = ({ played }: HTMLMediaElement): boolean => played.length > 0
  while (![...document.querySelectorAll<HTMLMediaElement>(selector)].some(hasPlayed)) {
    await new Promise(requestAnimationFrame)
  }
  return performance.now()
}
