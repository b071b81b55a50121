import { mapValues } from 'es-toolkit'
import { getLogger } from '@/core/logging/Logger'
import { phoneShell } from '@/platform/shells/phoneShell'

export interface CopiedText {
  text: string
  html: string
}

const logger = getLogger('ClipboardUtils')

/** Returns false if the browser denies access to the clipboard. */
async function tryClipboardTask(task: () => Promise<void>): Promise<boolean> {
  try {
    await task()
    return true
  } catch (error) {
    logger.warn('The clipboard could not be used:', error)
    return false
  }
}

/** Whether the browser can copy more than plain text. */
const canWriteClipboardItems = (): boolean =>
  typeof ClipboardItem === 'function' && typeof navigator.clipboard?.write === 'function'

/**
 * Copies a text in several formats. The keys are MIME types. Safari allows this only directly after a click, so the
 * clipboard receives promises for texts that are not ready yet.
 */
async function copyFormats(formats: Record<string, () => Promise<string>>): Promise<boolean> {
  // The phone application has its own function for copying, which accepts only plain text.
  if (phoneShell.isPresent() || !canWriteClipboardItems()) return false
  return tryClipboardTask(() => {
    const blobs = mapValues(formats, async (getText, type) => new Blob([await getText()], { type }))
    // The caller waits for the same text and handles its error. This only avoids "unhandled rejection" errors.
    Object.values(blobs).forEach((blob) => blob.catch(() => undefined))
    return navigator.clipboard.write([new ClipboardItem(blobs)])
  })
}

/**
 * Copies plain text. `copyFormats` is only needed for a text that is not ready yet. Rejects only if the promise for the
 * text rejects.
 */
async function copyToClipboard(text: string | Promise<string>): Promise<boolean> {
  if (typeof text !== 'string' && (await copyFormats({ 'text/plain': () => text }))) return true
  const resolvedText = await text
  return (
    phoneShell.copyText(resolvedText) || tryClipboardTask(() => navigator.clipboard.writeText(resolvedText))
  )
}

/** All access to the clipboard goes through these functions. Those that copy return whether they have succeeded. */
export const ClipboardUtils = {
  copyToClipboard,
  isPossibleToCopyImage: canWriteClipboardItems,

  copyImageToClipboard: async (image: Blob | string): Promise<boolean> =>
    canWriteClipboardItems() &&
    tryClipboardTask(async () => {
      const blob = typeof image === 'string' ? await (await fetch(image)).blob() : image
      await navigator.clipboard.write([new ClipboardItem({ [blob.type]: blob })])
    }),

  /**
   * Copies a text as plain text and HTML. A copy event accepts data only while its listeners run, so a text that is not
   * ready yet is written to the clipboard directly, as without an event.
   */
  async copyToClipboardWithHtml(event: unknown, copied: CopiedText | Promise<CopiedText>): Promise<boolean> {
    if (copied instanceof Promise || !(event instanceof ClipboardEvent) || !event.clipboardData) {
      const formats = {
        'text/plain': async () => (await copied).text,
        'text/html': async () => (await copied).html,
      }
      return (await copyFormats(formats)) || copyToClipboard((await copied).text)
    }
    event.clipboardData.setData('text/plain', copied.text)
    event.clipboardData.setData('text/html', copied.html)
    event.preventDefault()
    return true
  },

  /** Returns an empty text if the clipboard cannot be read. */
  async readFromClipboard(): Promise<string> {
    let text = ''
    await tryClipboardTask(async () => {
      text = await navigator.clipboard.readText()
    })
    return text
  },
}
