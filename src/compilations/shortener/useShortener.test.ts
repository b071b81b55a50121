import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { useShortener } from '@/compilations/shortener/useShortener'
import { createStoreForTest } from '@/core/createStoreForTest'
import { ShortenerService } from '@/data/ShortenerService'
import { mountForTest } from '@/layouts/mountForTest'

const findOriginal = vi.spyOn(ShortenerService, 'getFullLink')
const shortLink = 'https://reader.test/link/abc?utm_source=letter'

let shortener: ReturnType<typeof useShortener>

beforeEach(async () => {
  findOriginal.mockReset().mockResolvedValue('https://reader.test/a-book/')
  const store = createStoreForTest({ ContextStore: { getters: { getClientReaderUrl: () => '' } } })
  const setup = () => {
    shortener = useShortener()
    return () => null
  }
  await mountForTest({ setup }, { store })
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
})

async function enterLink(link: string): Promise<void> {
  shortener.handleEnteredLink(link)
  await vi.advanceTimersByTimeAsync(2000)
}

test.each([
  ['a long link', 'https://reader.test/a-book/?utm_source=letter'],
  ['the original of a short link', shortLink],
])('the full link is %s with the entered UTM values', async (_title, link) => {
  shortener.setUtmValue('utm_medium', 'paper')
  await enterLink(link)
  expect(shortener.fullLink.value).toBe('https://reader.test/a-book/?utm_source=letter&utm_medium=paper')
  shortener.setUtmValue('utm_source', 'poster')
  expect(shortener.fullLink.value).toContain('utm_source=poster')
  shortener.setUtmValue('utm_source', '')
  expect(shortener.fullLink.value).toContain('utm_source=letter')
})

test('an unknown short link is invalid, and a long link that is entered after it is valid', async () => {
  findOriginal.mockResolvedValue('')
  await enterLink(shortLink)
  expect([shortener.isValid.value, shortener.fullLink.value]).toEqual([false, ''])
  await enterLink('https://reader.test/a-book/')
  expect([shortener.isValid.value, shortener.fullLink.value]).toEqual([true, 'https://reader.test/a-book/'])
})

test('a short link is not shown if the user has changed the full link in the meantime', async () => {
  const shortening = Promise.withResolvers<string>()
  vi.spyOn(ShortenerService, 'getShortUrl').mockReturnValueOnce(shortening.promise)
  await enterLink('https://reader.test/a-book/')
  const finished = shortener.shortenFullLink()
  shortener.setUtmValue('utm_medium', 'paper')
  shortening.resolve('https://reader.test/link/old')
  await finished
  expect(shortener.shortLink.value).toBe('')
})
