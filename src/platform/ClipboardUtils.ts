import { mapValues } from 'es-toolkit'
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

/** WebKit fills the clipboard only at once after a press: what is still being made is promised to it. */
async function writeForms(forms: Record<string, () => Promise<string>>): Promise<boolean> {
  if (phoneShell.isPresent() || !isPossibleToCopyImage()) return false
  return attempt(() => {
    const promised = mapValues(forms, async (make, type) => new Blob([await make()], { type }))
    // The clipboard may refuse before the text fails, which whoever asks is told all the same.
    Object.values(promised).forEach((form) => form.catch(() => undefined))
    return navigator.clipboard.write([new ClipboardItem(promised)])
  })
}

/** Rejects only when the text cannot be made. */
async function copyToClipboard(text: string | Promise<string>): Promise<boolean> {
  if (typeof text !== 'string' && (await writeForms({ 'text/plain': () => text }))) return true
  const made = await text
  return phoneShell.copyText(made) || attempt(() => navigator.clipboard.writeText(made))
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
  async copyToClipboardWithHtml(event: unknown, copied: CopiedText | Promise<CopiedText>): Promise<boolean> {
    if (copied instanceof Promise || !(event instanceof ClipboardEvent) || !event.clipboardData) {
      const forms = {
        'text/plain': async () => (await copied).text,
        'text/html': async () => (await copied).html,
      }
      return (await writeForms(forms)) || copyToClipboard((await copied).text)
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
