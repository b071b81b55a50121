import { expect, onTestFinished, test, vi } from 'vitest'
import { FontLoader } from '@/assets/fonts/FontLoader'
import { fontFaces } from '@/assets/fonts/fontFaces'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { HttpClient } from '@/data/HttpClient'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

test('all fonts can be loaded', async () => {
  const faces = await FontLoader.downloadFonts([...fontFaces.keys()])
  expect(faces.map(({ status }) => status)).toEqual(Array(12).fill('loaded'))
  expect(faces.filter(({ weight }) => weight !== 'normal').map(({ family }) => family)).toEqual(['MarcoPolo'])
  expect(FontLoader.getBookFontNames()).toHaveLength(8)
  await expect(FontLoader.downloadFonts(['Cabin', 'unknown'])).rejects.toThrow('unknown')
})

test('loadFonts makes a font available to the page', async () => {
  const { cssText } = FontLoader.getFontsStyles(['Garamond1689', 'unknown'])
  expect(cssText.match(/@font-face/g)).toHaveLength(1)
  FontLoader.loadFonts(['Garamond1689'])
  expect(await document.fonts.load('16px Garamond1689')).toHaveLength(1)
})

test('while fonts are loading, a request that reaches its timeout does not switch the application offline', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(window, 'fetch').mockImplementation(async (url, init) => {
    await PromiseUtils.wait(5000)
    if (String(url).includes('fonts/')) return new Response()
    return new Promise((_resolve, reject) => init?.signal?.addEventListener('abort', reject))
  })
  const fonts = FontLoader.downloadFonts(['Cabin'])
  const request = HttpClient.get('https://server.test/rest')
  const results = Promise.allSettled([fonts, request])
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await results).toMatchObject([{}, { reason: { hasTimedOut: true } }])
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(true)
})
