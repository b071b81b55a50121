import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RunningStore } from '@/core/readerStore'
import { mountForTest } from '@/layouts/mountForTest'
import FloatingPlayButton from '@/reader/narration/FloatingPlayButton.vue'
import { PlaybackStates, PlaybackStore } from '@/reader/narration/PlaybackStore'
import { OpenParameterStore } from '@/reader/opening/OpenParameterStore'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { ContextStore } from '@/start/context/ContextStore'

let store: RunningStore
let starts: number
let wordTimes: Promise<void> | undefined
let unmount = () => {}

const getButton = () => document.querySelector<HTMLButtonElement>('#fab')!

async function press(): Promise<void> {
  getButton().click()
  await nextTick()
}

beforeEach(async () => {
  vi.useFakeTimers()
  starts = 0
  wordTimes = undefined
  store = createStoreForTest({ ContextStore, OpenParameterStore, PlaybackStore, PublicationStore })
  const onFloatingPlayButtonEvent = () => {
    starts += 1
    return wordTimes
  }
  ;({ unmount } = await mountForTest(FloatingPlayButton, { store, props: { onFloatingPlayButtonEvent } }))
})
afterEach(() => {
  unmount()
  vi.useRealTimers()
})

test.each([PlaybackStates.NONE, PlaybackStates.PAUSE])(
  'two presses while the sound is loading start once, and the next one stops it (meanwhile: %s)',
  async (state) => {
    const { promise, resolve } = Promise.withResolvers<void>()
    wordTimes = promise
    await press()
    store.commit('PlaybackStore/setPlaybackState', state)
    await vi.advanceTimersByTimeAsync(2000)
    expect(getButton().classList).toContain('disabled')
    await press()
    await store.dispatch('PlaybackStore/continue')
    resolve()
    await vi.advanceTimersByTimeAsync(2000)
    expect(getButton().classList).toContain('disabled')
    await press()
    expect(starts).toBe(1)
    store.commit('PlaybackStore/setIsPlaying', true)
    await nextTick()
    expect(getButton().classList).not.toContain('disabled')
    await press()
    expect(store.getters['PlaybackStore/isAudioPaused']).toBe(true)
  },
)

test('a press of which nothing has come can be repeated', async () => {
  await press()
  vi.advanceTimersByTime(500)
  await nextTick()
  expect(getButton().classList).not.toContain('disabled')
  await press()
  await store.dispatch('PlaybackStore/continue')
  await store.dispatch('PlaybackStore/pause')
  await press()
  await store.dispatch('PlaybackStore/continue')
  store.commit('OpenParameterStore/requestReload')
  await nextTick()
  await press()
  expect(starts).toBe(4)
})

test('whoever has silenced the voice can hear it again while the text still glides', async () => {
  store.commit('PlaybackStore/setIsPlaying', true)
  await nextTick()
  await press()
  store.commit('PlaybackStore/setIsPlaying', false)
  store.commit('ContextStore/setIsScrolling', true)
  await nextTick()
  expect(getButton().classList).not.toContain('disabled')
  await vi.advanceTimersByTimeAsync(1000)
  expect(getButton().classList).toContain('disabled')
})

test('rests while the text scrolls, without looking busy', async () => {
  store.commit('ContextStore/setIsScrolling', true)
  await nextTick()
  expect(getButton().classList).toContain('disabled')
  expect(getButton().ariaBusy).toBe('false')
})
