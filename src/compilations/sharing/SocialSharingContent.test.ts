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

/** As the menu opens it on the library page: no module of the reader is there. */
async function open(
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
  const press = (selector: string): void => element.querySelector<HTMLElement>(selector)?.click()
  return { getLink: () => element.querySelector('input')?.value, press }
}

test('the link of a page is shown short, or long where nobody shortens it', async () => {
  const first = await open({ linkToShare: longLink })
  await expect.poll(first.getLink).toBe(shortLink)
  shorten.mockRejectedValue(new Error('away'))
  const second = await open({ linkToShare: longLink })
  await expect.poll(second.getLink).toBe(longLink)
  shorten.mockReturnValue(new Promise(() => {}))
  vi.spyOn(PromiseUtils, 'wait').mockResolvedValueOnce()
  const third = await open({ linkToShare: longLink })
  await expect.poll(third.getLink).toBe(longLink)
})

test('a compilation is shared at the link that everybody can read', async () => {
  const share = vi.fn(async () => longLink)
  const { getLink } = await open({ bookId: 'compilation-1' }, { CompilationsStore: { actions: { share } } })
  await expect.poll(getLink).toBe(shortLink)
  expect(share).toHaveBeenCalledWith(expect.anything(), 'compilation-1')
  expect(shorten).toHaveBeenCalledWith(longLink, undefined)
})

test.each([
  [true, 'Link is copied to clipboard'],
  [false, 'Oops smth went wrong'],
])('a copy says whether it has worked: %s', async (isCopied, text) => {
  copyText.mockResolvedValue(isCopied)
  const { press } = await open({ shortLink })
  await nextTick()
  press('.text-field-content button')
  await expect.poll(() => openToaster.mock.calls.length).toBe(1)
  expect(copyText).toHaveBeenCalledWith(shortLink)
  expect(JSON.stringify(openToaster.mock.calls)).toContain(text)
})

test('a share opens the page of the other side and closes this one', async () => {
  const { press } = await open({ shortLink })
  press('.button-telegram')
  expect(openUrl).toHaveBeenCalledWith(expect.anything(), {
    url: `https://t.me/share/url?url=${encodeURIComponent(shortLink)}`,
  })
  expect(closeHandler).toHaveBeenCalledOnce()
})

test('the QR code is copied as a picture that clipboards take', async () => {
  const { press } = await open({ shortLink })
  await expect
    .poll(() => {
      press('.button-qr')
      return copyImage.mock.calls.length
    })
    .toBeGreaterThan(0)
  const [image] = copyImage.mock.calls[0] ?? []
  expect(image).toBeInstanceOf(Blob)
  expect((image as Blob).type).toBe('image/png')
  expect(closeHandler).not.toHaveBeenCalled()
})
