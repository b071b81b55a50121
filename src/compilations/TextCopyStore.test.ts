import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { TextCopyStore } from '@/compilations/TextCopyStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { ShortenerService } from '@/data/ShortenerService'
import { createSelectedTextMeta } from '@/reader/publication/createSelectedTextMeta'
import { copySelection } from '@/reader/selection/menu/copySelection'
import { deserialize, type InTextRangeLocator } from '@/reader/text/LocatorModel'

const longLink = 'https://reader.test/fox/?paraId=para_7&a=1'
const selection = { bookId: 'fox', locator: deserialize('7.0.3') as InTextRangeLocator }
const source = {
  text: 'a < b',
  textLink: longLink,
  paragraphNumber: '7' as string | number,
  publicationAuthor: 'A',
  publicationTitle: 'B "&" C',
}
let store: RootStore
let isOnline = true

beforeEach(() => {
  isOnline = true
  source.paragraphNumber = '7'
  store = createStoreForTest({
    TextCopyStore,
    ContextStore: { getters: { isSafari: () => false, isOnline: () => isOnline } },
    PublicationStore: {
      getters: {
        getMeta: () => () => ({ language: 'en' }) as never,
        getSelectedTextMeta: () => () => createSelectedTextMeta(source),
        getSelectedTextMetaBySelectionText: () => () => createSelectedTextMeta(source),
        isElementVoiced: () => () => false,
      },
      actions: { getSelectedText: () => Promise.resolve(source.text) },
    },
    BookStore: {
      getters: {
        getTextSelectionForParaRange: () => (locator) => [locator],
        getTextByRangeLocator: () => () => source.text,
      },
    },
    LibraryStore: { getters: { getPublicationSlugById: () => () => 'fox' } },
  })
  vi.spyOn(ShortenerService, 'getShortUrl').mockResolvedValue('https://s.test/link/1/')
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const prepareSelection = () => store.dispatch('TextCopyStore/getShortenLink', selection)
const getPreparedText = () => store.getters['TextCopyStore/getCopyPresentation']

test.each([
  ['7', 'a < b\n    \nA, "B "&" C", 7\n    \nhttps://s.test/link/1/'],
  [0, 'a < b\n    \nA, "B "&" C"\n    \nhttps://s.test/link/1/'],
])(
  'the copied text contains the quote, its source and a short link (paragraph number: %j)',
  async (number, text) => {
    source.paragraphNumber = number
    await prepareSelection()
    expect(getPreparedText()).toBe(text)
  },
)

test('a copy event receives the text as HTML, with special characters escaped', async () => {
  await prepareSelection()
  const event = new ClipboardEvent('copy', { clipboardData: new DataTransfer(), cancelable: true })
  expect(await store.dispatch('TextCopyStore/copySelectedText', { event })).toBe(true)
  expect(event.clipboardData?.getData('text/html')).toBe(
    'a &lt; b<br><br><a href="https://s.test/link/1/">A, &quot;B &quot;&amp;&quot; C&quot;, 7</a>',
  )
  expect(event.defaultPrevented).toBe(true)
})

test('copying returns false if the browser denies access to the clipboard', async () => {
  await prepareSelection()
  const write = vi.spyOn(navigator.clipboard, 'write').mockRejectedValue(new Error('denied'))
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new Error('denied'))
  // This is not a copy event, so the text must be written to the clipboard directly.
  const event = new KeyboardEvent('keydown', { key: 'c' })
  expect(await store.dispatch('TextCopyStore/copySelectedText', { event })).toBe(false)
  expect(write).toHaveBeenCalledOnce()
})

test.each([
  ['a selection', () => copySelection(store, selection)],
  ['a blog quote', () => store.dispatch('TextCopyStore/copyBlogQuote', selection)],
])('copying %s uses the clipboard immediately and adds the short link later', async (_title, copy) => {
  const shortLink = PromiseUtils.createDeferred<string>()
  vi.spyOn(ShortenerService, 'getShortUrl').mockReturnValueOnce(shortLink.promise)
  const write = vi.spyOn(navigator.clipboard, 'write').mockResolvedValue()
  const copying = copy()
  expect(write).toHaveBeenCalledOnce()
  shortLink.resolve('https://s.test/link/late/')
  const text = await write.mock.calls[0]?.[0][0]?.getType('text/plain')
  expect(await text?.text()).toContain('https://s.test/link/late/')
  expect(await copying).toBe(true)
})

test('the long link is copied if the short one is late or shortening fails', async () => {
  vi.useFakeTimers()
  const lateLink = PromiseUtils.createDeferred<string>()
  vi.spyOn(ShortenerService, 'getShortUrl').mockReturnValueOnce(lateLink.promise)
  const preparing = prepareSelection()
  await vi.advanceTimersByTimeAsync(2000)
  await preparing
  expect(store.getters['TextCopyStore/getSharedLink']).toBe(longLink)

  vi.spyOn(ShortenerService, 'getShortUrl').mockRejectedValueOnce(new Error('no shortener'))
  await prepareSelection()
  // The short link of an earlier selection must not replace the link of this one.
  lateLink.resolve('https://s.test/link/old/')
  await vi.advanceTimersByTimeAsync(0)
  expect(store.getters['TextCopyStore/getSharedLink']).toBe(longLink)
})

test('if the selection contains no text, the previous selection is not copied again', async () => {
  await prepareSelection()
  source.text = ''
  await prepareSelection()
  source.text = 'a < b'
  expect(await store.dispatch('TextCopyStore/copySelectedText', {})).toBe(false)
})

test('a blog quote contains the URL of its audio and a link, but no scripts', async () => {
  const { buildBlogQuoteMarkup } = await import('@/compilations/buildBlogQuoteMarkup')
  const quote = buildBlogQuoteMarkup({
    direction: 'ltr',
    language: 'en',
    slug: 'fox',
    locators: '7.0.3',
    audioOffsets: '0-300,',
    audio: 'https://s.test/files/fox/hash',
    isNarrated: true,
    paraNumber: 7,
    html: 'The <b>fox</b><img src=x onerror=alert(1)>',
    link: longLink,
    title: '"><script>',
    author: 'A',
  })
  const element = document.createElement('div')
  element.innerHTML = quote
  expect(element.querySelector('script, [onerror]')).toBeNull()
  expect(element.querySelector('.play-quote')?.getAttribute('data-audio')).toBe(
    'https://s.test/files/fox/hash',
  )
  expect(element.querySelector('a')?.getAttribute('href')).toBe(longLink)
  expect(element.querySelector('.quote-text')?.textContent).toBe('The fox')
})
