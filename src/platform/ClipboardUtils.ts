import { getLogger } from '@/core/logging/Logger'
import { phoneShell } from '@/platform/shells/phoneShell'

export interface CopiedText {
  text: string
  html: string
}

const logger = getLogger('ClipboardUtils')

async function attempt(task: () => Promise<void>): Promise<boolean> {
  try {
    await task()
    return true
  } catch (error) {
    logger.warn('The clipboard refused:', error)
    return false
  }
}

const isPossibleToCopyImage = (): boolean =>
  typeof ClipboardItem === 'function' && typeof navigator.clipboard?.write === 'function'

const copyToClipboard = async (text: string): Promise<boolean> =>
  phoneShell.copyText(text) || attempt(() => navigator.clipboard.writeText(text))

async function writeBothForms({ text, html }: CopiedText): Promise<boolean> {
  if (phoneShell.isPresent() || !isPossibleToCopyImage()) return false
  const forms = { 'text/plain': text, 'text/html': html }
  const blobs = Object.entries(forms).map(([type, form]) => [type, new Blob([form], { type })])
  return attempt(() =>
    navigator.clipboard.write([new ClipboardItem(Object.fromEntries(blobs) as Record<string, Blob>)]),
  )
}

/** The one place that writes to the clipboard and reads it; each copy tells whether it succeeded. */
export const ClipboardUtils = {
  copyToClipboard,
  isPossibleToCopyImage,

  copyImageToClipboard: async (image: Blob | string): Promise<boolean> =>
    isPossibleToCopyImage() &&
    attempt(async () => {
      const blob = typeof image === 'string' ? await (await fetch(image)).blob() : image
      await navigator.clipboard.write([new ClipboardItem({ [blob.type]: blob })])
    }),

  /** A copy event takes both forms, and only as long as it runs; without one they are written. */
  async copyToClipboardWithHtml(event: unknown, copied: CopiedText): Promise<boolean> {
    if (!(event instanceof ClipboardEvent) || !event.clipboardData) {
      return (await writeBothForms(copied)) || copyToClipboard(copied.text)
    }
    event.clipboardData.setData('text/plain', copied.text)
    event.clipboardData.setData('text/html', copied.html)
    event.preventDefault()
    return true
  },

  async readFromClipboard(): Promise<string> {
    let text = ''
    await attempt(async () => {
      text = await navigator.clipboard.readText()
    })
    return text
  },
}
