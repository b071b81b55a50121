import { expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PublicationLogicService } from '@/reader/following/PublicationLogicService'
import { PlaybackStore } from '@/reader/narration/PlaybackStore'

test.each([
  ['plays on when the phone turns', 1, true],
  ['stays silent when it was paused once more', 2, false],
])('a voice that a touch of the text has paused %s', async (_what, pauses, isPlaying) => {
  const store = createStoreForTest({ PlaybackStore })
  await store.dispatch('PlaybackStore/continue')
  await PublicationLogicService.shortTapHandler(store, new Event('touchend'))
  expect(store.getters['PlaybackStore/isAudioPlaying']).toBe(false)
  if (pauses > 1) await store.dispatch('PlaybackStore/pause')
  window.dispatchEvent(new Event('orientationchange'))
  expect(store.getters['PlaybackStore/isAudioPlaying']).toBe(isPlaying)
})
