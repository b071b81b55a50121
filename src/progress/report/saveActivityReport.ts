import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { cutPages, type MeasuredRow, type RowRange } from '@/progress/report/cutPages'
import { drawnProperties } from '@/progress/report/drawnProperties'

/** The laid-out blocks from which the report is made. */
export interface ReportCopy {
  header: HTMLElement
  title: HTMLElement
  content: HTMLElement
  /** Leaves only these rows in the content. */
  showRows: (rows: RowRange) => Promise<void>
}

interface Picture {
  data: Uint8Array
  /** In mm, as wide as the page. */
  height: number
}

/** In mm. */
const FREE_BOTTOM = 12
/** As a blob a picture is compressed beside the page's own work. */
const LOOK = {
  type: 'image/jpeg',
  quality: 0.92,
  scale: 2,
  backgroundColor: '#fff',
  includeStyleProperties: drawnProperties,
  // Some browsers underline links in a picture. On paper nobody follows them.
  onCloneEachNode: (copy: Node) => void (copy instanceof HTMLAnchorElement && copy.removeAttribute('href')),
}

/** A cover gets its address late, and another one when that fails; a picture that is not there is left out. */
async function untilLoaded(picture: HTMLImageElement): Promise<void> {
  while (!picture.getAttribute('src') || !picture.complete) {
    await new Promise((resolve) => {
      picture.addEventListener('load', resolve, { once: true })
      picture.addEventListener('error', resolve, { once: true })
    })
    await PromiseUtils.wait(0)
  }
}

function measureRows(content: HTMLElement): MeasuredRow[] {
  const { top } = content.getBoundingClientRect()
  return [...content.querySelectorAll('[data-report-row]')].map((row, index) => {
    const group = row.closest('[data-report-group]')
    const isFirst = group?.querySelector('[data-report-row]') === row
    const heading = group?.querySelector('[data-report-heading]')
    const start = (isFirst ? group : row).getBoundingClientRect().top - top
    return {
      start: index ? start : 0,
      end: row.getBoundingClientRect().bottom - top,
      heading: isFirst ? 0 : (heading?.getBoundingClientRect().height ?? 0),
    }
  })
}

/** Offers the report as a download, a picture on each page; rejects when any of it fails. */
export async function saveActivityReport({ header, title, content, showRows }: ReportCopy): Promise<void> {
  const [{ jsPDF }, { domToBlob }] = await Promise.all([import('jspdf'), import('modern-screenshot')])
  const report = new jsPDF({ orientation: 'p', unit: 'mm', format: 'a4' })
  const width = report.internal.pageSize.getWidth()
  const pageHeight = report.internal.pageSize.getHeight()

  async function draw(block: HTMLElement): Promise<Picture> {
    await Promise.all([...block.querySelectorAll('img')].map(untilLoaded))
    const height = (block.offsetHeight * width) / block.offsetWidth
    const picture = await domToBlob(block, LOOK)
    return { data: new Uint8Array(await picture.arrayBuffer()), height }
  }
  function place({ data, height }: Picture, top: number): number {
    report.addImage(data, 'JPEG', 0, top, width, height)
    return top + height
  }

  const rows = measureRows(content)
  const pixels = content.offsetWidth / width
  const head = await draw(header)
  const name = await draw(title)
  const room = pageHeight - head.height - FREE_BOTTOM
  const pages = cutPages(rows, (room - name.height) * pixels, room * pixels)
  for (const [index, range] of pages.entries()) {
    await showRows(range)
    const picture = await draw(content)
    if (index) report.addPage()
    const top = place(head, 0)
    place(picture, index ? top : place(name, top))
  }
  report.save('report.pdf')
}
