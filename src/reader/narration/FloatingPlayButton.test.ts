import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RunningStore } from '@/core/readerStore'
import { mountForTest } from '@/layouts/mountForTest'
import FloatingPlayButton from '@/reader/narration/FloatingPlayButton.vue'
import { PlaybackStore } from '@/reader/narration/PlaybackStore'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { ContextStore } from '@/start/context/ContextStore'

let store: RunningStore
let starts: number
let unmount = () => {}

const getButton = () => document.querySelector<HTMLButtonElement>('#fab')!

async function press(): Promise<void> {
  getButton().click()
  await nextTick()
}

beforeEach(async () => {
  vi.useFakeTimers()
  starts = 0
  store = createStoreForTest({ ContextStore, PlaybackStore, PublicationStore })
  const onFloatingPlayButtonEvent = () => (starts += 1)
  ;({ unmount } = await mountForTest(FloatingPlayButton, { store, props: { onFloatingPlayButtonEvent } }))
})
afterEach(() => {
  unmount()
  vi.useRealTimers()
})

test('two presses while the sound is loading start once, and the next one stops it', async () => {
  await press()
  await store.dispatch('PlaybackStore/continue')
  expect(getButton().classList).toContain('disabled')
  await press()
  expect(starts).toBe(1)
  store.commit('PlaybackStore/setIsPlaying', true)
  await nextTick()
  expect(getButton().classList).not.toContain('disabled')
  await press()
  expect(store.getters['PlaybackStore/isAudioPaused']).toBe(true)
})

test('a press of which nothing has come can be repeated', async () => {
  await press()
  vi.advanceTimersByTime(500)
  await nextTick()
  expect(getButton().classList).not.toContain('disabled')
  await press()
  await store.dispatch('PlaybackStore/continue')
  await store.dispatch('PlaybackStore/pause')
  await press()
  expect(starts).toBe(3)
})

test('rests while the text scrolls', async () => {
  store.commit('ContextStore/setIsScrolling', true)
  await nextTick()
  expect(getButton().classList).toContain('disabled')
})
