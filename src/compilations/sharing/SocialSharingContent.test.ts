import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import SocialSharingContent from '@/compilations/sharing/SocialSharingContent.vue'
import type { SocialSharingContext } from '@/compilations/sharing/SocialSharingContext'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { ShortenerService } from '@/data/ShortenerService'
import { mountForTest } from '@/layouts/mountForTest'
import { ClipboardUtils } from '@/platform/ClipboardUtils'

const longLink = 'https://reader.test/about?'
const shortLink = 'https://s.test/link/1/'
const openUrl = vi.fn(async () => undefined)
const openToaster = vi.fn(async () => undefined)
const closeHandler = vi.fn()
const shorten = vi.spyOn(ShortenerService, 'getShortUrl')
const copyText = vi.spyOn(ClipboardUtils, 'copyToClipboard')
const copyImage = vi.spyOn(ClipboardUtils, 'copyImageToClipboard')

beforeEach(() => {
  shorten.mockResolvedValue(shortLink)
  copyText.mockResolvedValue(true)
  copyImage.mockResolvedValue(true)
})
afterEach(() => vi.clearAllMocks())

/** Without `readerModules`, as on the library page before any book was opened. */
async function openSharing(
  popupContext: SocialSharingContext,
  readerModules: Parameters<typeof createStoreForTest>[0] = {},
) {
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        brand: () => 'qor',
        isOnline: () => true,
        isReaderApp: () => true,
        isBlogApp: () => false,
        isDevice: () => false,
      },
      actions: { openUrl },
    },
    ManagePopupStore: { actions: { openSuccessToaster: openToaster, openErrorToaster: openToaster } },
    ...readerModules,
  })
  const { element } = await mountForTest(SocialSharingContent, {
    store,
    props: { popupContext, onCloseHandler: closeHandler },
  })
  const click = (selector: string): void => element.querySelector<HTMLElement>(selector)?.click()
  return { getLink: () => element.querySelector('input')?.value, click }
}

test('the popup shows a short link, or the long one if shortening fails or takes too long', async () => {
  const first = await openSharing({ linkToShare: longLink })
  await expect.poll(first.getLink).toBe(shortLink)
  shorten.mockRejectedValue(new Error('offline'))
  const second = await openSharing({ linkToShare: longLink })
  await expect.poll(second.getLink).toBe(longLink)
  shorten.mockReturnValue(new Promise(() => {}))
  vi.spyOn(PromiseUtils, 'wait').mockResolvedValueOnce()
  const third = await openSharing({ linkToShare: longLink })
  await expect.poll(third.getLink).toBe(longLink)
})

test('for a compilation, the popup shows the public link', async () => {
  const share = vi.fn(async () => longLink)
  const { getLink } = await openSharing(
    { bookId: 'compilation-1' },
    { CompilationsStore: { actions: { share } }, TextCopyStore: {} },
  )
  await expect.poll(getLink).toBe(shortLink)
  expect(share).toHaveBeenCalledWith(expect.anything(), 'compilation-1')
  expect(shorten).toHaveBeenCalledWith(longLink, undefined)
})

test.each([
  [true, 'Link is copied to clipboard'],
  [false, 'Oops smth went wrong'],
])('after copying the link (successful: %s), the message is "%s"', async (isCopied, text) => {
  copyText.mockResolvedValue(isCopied)
  const { click } = await openSharing({ shortLink })
  await nextTick()
  click('.text-field-content button')
  await expect.poll(() => openToaster.mock.calls.length).toBe(1)
  expect(copyText).toHaveBeenCalledWith(shortLink)
  expect(JSON.stringify(openToaster.mock.calls)).toContain(text)
})

test('a click on a service opens its page and closes the popup', async () => {
  const { click } = await openSharing({ shortLink })
  click('.button-telegram')
  expect(openUrl).toHaveBeenCalledWith(expect.anything(), {
    url: `https://t.me/share/url?url=${encodeURIComponent(shortLink)}`,
  })
  expect(closeHandler).toHaveBeenCalledOnce()
})

test('the QR code is copied as a PNG image', async () => {
  const { click } = await openSharing({ shortLink })
  await expect
    .poll(() => {
      click('.button-qr')
      return copyImage.mock.calls.length
    })
    .toBeGreaterThan(0)
  const [image] = copyImage.mock.calls[0] ?? []
  expect(image).toBeInstanceOf(Blob)
  expect((image as Blob).type).toBe('image/png')
  expect(closeHandler).not.toHaveBeenCalled()
})
