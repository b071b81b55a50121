import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { copiedStyleProperties } from '@/progress/report/copiedStyleProperties'
import { type MeasuredRow, type RowRange, splitIntoPages } from '@/progress/report/splitIntoPages'

/** The elements on the page from which the images of the report are made. */
export interface ReportElements {
  header: HTMLElement
  title: HTMLElement
  content: HTMLElement
  /** Renders only these rows in `content`. Resolves when that is done. */
  showRows: (rows: RowRange) => Promise<void>
}

interface ReportImage {
  data: Uint8Array
  /** In mm, if the image is as wide as the page. */
  height: number
}

/** In mm. */
const BOTTOM_MARGIN = 12
const IMAGE_OPTIONS = {
  type: 'image/jpeg',
  quality: 0.92,
  scale: 2,
  backgroundColor: '#fff',
  includeStyleProperties: copiedStyleProperties,
  // Without this, Firefox would underline the links in the image.
  onCloneEachNode(copy: Node): void {
    if (copy instanceof HTMLAnchorElement) copy.removeAttribute('href')
  },
}

/** Waits until the image is loaded or has failed. A cover gets its URL late, and another URL if the first one fails. */
async function waitForImage(image: HTMLImageElement): Promise<void> {
  while (!image.getAttribute('src') || !image.complete) {
    await new Promise((resolve) => {
      image.addEventListener('load', resolve, { once: true })
      image.addEventListener('error', resolve, { once: true })
    })
    await PromiseUtils.wait(0)
  }
}

/** Measures all rows, so that `splitIntoPages` can decide which of them fit on a page. */
function measureRows(content: HTMLElement): MeasuredRow[] {
  const { top } = content.getBoundingClientRect()
  return [...content.querySelectorAll('[data-report-row]')].map((row, index) => {
    const group = row.closest('[data-report-group]')
    const isFirstInGroup = group?.querySelector('[data-report-row]') === row
    const heading = group?.querySelector('[data-report-heading]')
    const start = (isFirstInGroup ? group : row).getBoundingClientRect().top - top
    return {
      // The first row of the report includes what is above it, such as the totals.
      start: index === 0 ? 0 : start,
      end: row.getBoundingClientRect().bottom - top,
      // If another row of the group begins a page, `showRows` renders the heading again above it.
      headingHeight: isFirstInGroup ? 0 : (heading?.getBoundingClientRect().height ?? 0),
    }
  })
}

/** Saves the report as a PDF file whose pages consist of images. Rejects if any part of it fails. */
export async function saveActivityReport({
  header,
  title,
  content,
  showRows,
}: ReportElements): Promise<void> {
  const [{ jsPDF }, { domToBlob }] = await Promise.all([import('jspdf'), import('modern-screenshot')])
  const report = new jsPDF({ orientation: 'p', unit: 'mm', format: 'a4' })
  const pageWidth = report.internal.pageSize.getWidth()
  const pageHeight = report.internal.pageSize.getHeight()

  async function createImage(element: HTMLElement): Promise<ReportImage> {
    await Promise.all([...element.querySelectorAll('img')].map(waitForImage))
    const height = (element.offsetHeight * pageWidth) / element.offsetWidth
    // The browser compresses a blob in the background. A data URL would block the page.
    const blob = await domToBlob(element, IMAGE_OPTIONS)
    return { data: new Uint8Array(await blob.arrayBuffer()), height }
  }
  /** Returns the position below the image, in mm. */
  function addImage({ data, height }: ReportImage, top: number): number {
    report.addImage(data, 'JPEG', 0, top, pageWidth, height)
    return top + height
  }

  // Each page consists of the images of the header and of its rows. The first page also has the title.
  const rows = measureRows(content)
  const pixelsPerMm = content.offsetWidth / pageWidth
  const headerImage = await createImage(header)
  const titleImage = await createImage(title)
  const freeHeight = pageHeight - headerImage.height - BOTTOM_MARGIN
  const pages = splitIntoPages(rows, (freeHeight - titleImage.height) * pixelsPerMm, freeHeight * pixelsPerMm)
  for (const [index, range] of pages.entries()) {
    await showRows(range)
    const contentImage = await createImage(content)
    if (index) report.addPage()
    let top = addImage(headerImage, 0)
    if (index === 0) top = addImage(titleImage, top)
    addImage(contentImage, top)
  }
  report.save('report.pdf')
}
