import { expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PublicationLogicService } from '@/reader/following/PublicationLogicService'
import { PlaybackStore } from '@/reader/narration/PlaybackStore'

test.each([
  ['open', true],
  ['closed', false],
])(
  'if the phone is rotated just after a tap has paused the narration, it resumes only if the book is still open (%s)',
  async (_title, isOpen) => {
    const store = createStoreForTest({ PlaybackStore })
    await store.dispatch('PlaybackStore/continue')
    await PublicationLogicService.shortTapHandler(store, new Event('touchend'))
    expect(store.getters['PlaybackStore/isAudioPlaying']).toBe(false)
    if (!isOpen) await store.dispatch('PlaybackStore/reinit')
    window.dispatchEvent(new Event('orientationchange'))
    expect(store.getters['PlaybackStore/isAudioPlaying']).toBe(isOpen)
  },
)

test('if the phone is rotated later than a second after the tap, the narration stays paused', async () => {
  const timeout = vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(AbortSignal.abort())
  const store = createStoreForTest({ PlaybackStore })
  await store.dispatch('PlaybackStore/continue')
  await PublicationLogicService.shortTapHandler(store, new Event('touchend'))
  window.dispatchEvent(new Event('orientationchange'))
  expect(store.getters['PlaybackStore/isAudioPlaying']).toBe(false)
  timeout.mockRestore()
})
