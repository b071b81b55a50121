import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { awaitedContent } from '@/core/awaitedContent'
import { useFirstScreen } from '@/reader/view/page/useFirstScreen'

test.each<[string, (cover: HTMLImageElement, leave: () => void) => void]>([
  ['the cover has come', (cover) => cover.dispatchEvent(new Event('load'))],
  ['the cover was lost', (cover) => cover.dispatchEvent(new Event('error'))],
  ['the reader has left', (_, leave) => leave()],
])('what can wait begins after the text, when %s', async (_, end) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const page = document.createElement('main')
  page.innerHTML = '<div class="meta-info"><img class="book-cover-container"></div>'
  const isTextShown = ref(false)
  const scope = effectScope()
  scope.run(() => useFirstScreen(ref(page), isTextShown))
  let hasBegun = false
  void awaitedContent.hasCome().then(() => (hasBegun = true))
  isTextShown.value = true
  await vi.advanceTimersByTimeAsync(0)
  expect(hasBegun).toBe(false)
  end(page.querySelector('img') as HTMLImageElement, () => scope.stop())
  await vi.advanceTimersByTimeAsync(0)
  expect(hasBegun).toBe(true)
})
