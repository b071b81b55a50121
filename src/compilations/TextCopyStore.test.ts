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

const prepare = () => store.dispatch('TextCopyStore/getShortenLink', selection)
const present = () => store.getters['TextCopyStore/getCopyPresentation']

test.each([
  ['7', 'a < b\n    \nA, "B "&" C", 7\n    \nhttps://s.test/link/1/'],
  [0, 'a < b\n    \nA, "B "&" C"\n    \nhttps://s.test/link/1/'],
])('the quote of paragraph %j stands with its source and a short link', async (number, text) => {
  source.paragraphNumber = number
  await prepare()
  expect(present()).toBe(text)
})

test('a copy event takes both forms, with nothing in the markup that was not meant', async () => {
  await prepare()
  const event = new ClipboardEvent('copy', { clipboardData: new DataTransfer(), cancelable: true })
  expect(await store.dispatch('TextCopyStore/copySelectedText', { event })).toBe(true)
  expect(event.clipboardData?.getData('text/html')).toBe(
    'a &lt; b<br><br><a href="https://s.test/link/1/">A, &quot;B &quot;&amp;&quot; C&quot;, 7</a>',
  )
  expect(event.defaultPrevented).toBe(true)
})

test('a refused clipboard is told to the caller, and a key press is no copy event', async () => {
  await prepare()
  const write = vi.spyOn(navigator.clipboard, 'write').mockRejectedValue(new Error('refused'))
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new Error('refused'))
  const event = new KeyboardEvent('keydown', { key: 'c' })
  expect(await store.dispatch('TextCopyStore/copySelectedText', { event })).toBe(false)
  expect(write).toHaveBeenCalledOnce()
})

test.each([
  ['a selection', () => copySelection(store, selection)],
  ['a blog quote', () => store.dispatch('TextCopyStore/copyBlogQuote', selection)],
])('%s asks for the clipboard at once, and its short link comes later', async (_, copy) => {
  const answer = PromiseUtils.createDeferred<string>()
  vi.spyOn(ShortenerService, 'getShortUrl').mockReturnValueOnce(answer.promise)
  const write = vi.spyOn(navigator.clipboard, 'write').mockResolvedValue()
  const copied = copy()
  expect(write).toHaveBeenCalledOnce()
  answer.resolve('https://s.test/link/late/')
  const text = await write.mock.calls[0]?.[0][0]?.getType('text/plain')
  expect(await text?.text()).toContain('https://s.test/link/late/')
  expect(await copied).toBe(true)
})

test('the long link serves when there is no short one in time', async () => {
  vi.useFakeTimers()
  const answer = PromiseUtils.createDeferred<string>()
  vi.spyOn(ShortenerService, 'getShortUrl').mockReturnValueOnce(answer.promise)
  const prepared = prepare()
  await vi.advanceTimersByTimeAsync(2000)
  await prepared
  expect(store.getters['TextCopyStore/getSharedLink']).toBe(longLink)

  vi.spyOn(ShortenerService, 'getShortUrl').mockRejectedValueOnce(new Error('no shortener'))
  await prepare()
  answer.resolve('https://s.test/link/old/')
  await vi.advanceTimersByTimeAsync(0)
  expect(store.getters['TextCopyStore/getSharedLink']).toBe(longLink)
})

test('without a text the words copied before are not copied again', async () => {
  await prepare()
  source.text = ''
  await prepare()
  source.text = 'a < b'
  expect(await store.dispatch('TextCopyStore/copySelectedText', {})).toBe(false)
})

test('a blog quote holds the lasting address of its sound, and text that runs nothing', async () => {
  const { writeBlogQuote } = await import('@/compilations/writeBlogQuote')
  const quote = writeBlogQuote({
    direction: 'ltr',
    language: 'en',
    slug: 'fox',
    locators: '7.0.3',
    audioOffsets: '0-300,',
    audio: 'https://s.test/files/fox/hash',
    isVoiced: true,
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
