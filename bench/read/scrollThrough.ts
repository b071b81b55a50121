export interface ScrollFigures {
  longTasks: number
  /** How far the first visible paragraph moved at most while nothing was scrolled, in px. */
  movement: number
}

/** Runs in the page. Scrolls past this number of paragraphs, or to the end of the book, with pauses. */
export async function scrollThrough({
  count,
  pixels,
}: {
  count: number
  pixels: number
}): Promise<ScrollFigures> {
  const waitForFrame = () => new Promise((resolve) => requestAnimationFrame(resolve))
  /** Finds the first paragraph that the toolbar doesn't cover. */
  const findTopParagraph = () =>
    [...document.querySelectorAll<HTMLElement>('.item [data-ww]')].find(
      (paragraph) => paragraph.getBoundingClientRect().bottom > 64,
    )
  const getPosition = () => Number(findTopParagraph()?.closest('.item')?.getAttribute('item-index'))
  const getTop = (element?: Element | null) => element?.getBoundingClientRect().top ?? NaN

  let longTasks = 0
  const observer = new PerformanceObserver((list) => {
    longTasks += list.getEntries().length
  })
  observer.observe({ type: 'longtask' })
  const start = getPosition()
  let movement = 0
  let lastScrollY = -1
  while (Math.abs(getPosition() - start) < count && lastScrollY !== scrollY) {
    lastScrollY = scrollY
    for (let step = 0; step < 20; step += 1) {
      scrollBy(0, pixels)
      await waitForFrame()
    }
    const topParagraph = findTopParagraph()
    const top = getTop(topParagraph)
    for (let rest = 0; rest < 30; rest += 1) await waitForFrame()
    movement = Math.max(movement, Math.abs(getTop(document.getElementById(topParagraph?.id ?? '')) - top))
  }
  longTasks += observer.takeRecords().length
  observer.disconnect()
  return { longTasks, movement }
}
