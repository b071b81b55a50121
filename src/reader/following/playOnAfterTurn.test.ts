import { expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PublicationLogicService } from '@/reader/following/PublicationLogicService'
import { PlaybackStore } from '@/reader/narration/PlaybackStore'

test.each([
  ['goes on when the phone turns', false],
  ['stays silent when its book was left before', true],
])('a voice that a touch of the text has paused %s', async (_what, isLeft) => {
  const store = createStoreForTest({ PlaybackStore })
  await store.dispatch('PlaybackStore/continue')
  await PublicationLogicService.shortTapHandler(store, new Event('touchend'))
  expect(store.getters['PlaybackStore/isAudioPlaying']).toBe(false)
  if (isLeft) await store.dispatch('PlaybackStore/reinit')
  window.dispatchEvent(new Event('orientationchange'))
  expect(store.getters['PlaybackStore/isAudioPlaying']).toBe(!isLeft)
})
