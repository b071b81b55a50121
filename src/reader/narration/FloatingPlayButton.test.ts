import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { mountForTest } from '@/layouts/mountForTest'
import FloatingPlayButton from '@/reader/narration/FloatingPlayButton.vue'
import { PlaybackStates, PlaybackStore } from '@/reader/narration/PlaybackStore'
import { OpenParameterStore } from '@/reader/opening/OpenParameterStore'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { ContextStore } from '@/start/context/ContextStore'

let store: RootStore
let playEvents: number
let narrationStart: Promise<void> | undefined
let unmount = () => {}

const getButton = () => document.querySelector<HTMLButtonElement>('#fab')!

async function click(): Promise<void> {
  getButton().click()
  await nextTick()
}

beforeEach(async () => {
  vi.useFakeTimers()
  playEvents = 0
  narrationStart = undefined
  store = createStoreForTest({ ContextStore, OpenParameterStore, PlaybackStore, PublicationStore })
  const onFloatingPlayButtonEvent = () => {
    playEvents += 1
    return narrationStart
  }
  ;({ unmount } = await mountForTest(FloatingPlayButton, { store, props: { onFloatingPlayButtonEvent } }))
})
afterEach(() => {
  unmount()
  vi.useRealTimers()
})

test.each([PlaybackStates.NONE, PlaybackStates.PAUSE])(
  'after a click on play, further clicks are ignored until the audio plays (playback state: %s)',
  async (state) => {
    const { promise, resolve } = Promise.withResolvers<void>()
    narrationStart = promise
    await click()
    store.commit('PlaybackStore/setPlaybackState', state)
    await vi.advanceTimersByTimeAsync(2000)
    expect(getButton().classList).toContain('disabled')
    await click()
    await store.dispatch('PlaybackStore/continue')
    resolve()
    await vi.advanceTimersByTimeAsync(2000)
    expect(getButton().classList).toContain('disabled')
    await click()
    expect(playEvents).toBe(1)
    store.commit('PlaybackStore/setIsPlaying', true)
    await nextTick()
    expect(getButton().classList).not.toContain('disabled')
    await click()
    expect(store.getters['PlaybackStore/isAudioPaused']).toBe(true)
  },
)

test('the button can be clicked again when no audio has started', async () => {
  await click()
  vi.advanceTimersByTime(500)
  await nextTick()
  expect(getButton().classList).not.toContain('disabled')
  await click()
  await store.dispatch('PlaybackStore/continue')
  await store.dispatch('PlaybackStore/pause')
  await click()
  await store.dispatch('PlaybackStore/continue')
  store.commit('OpenParameterStore/requestReload')
  await nextTick()
  await click()
  expect(playEvents).toBe(4)
})

test('scrolling does not disable the button just after a click on pause', async () => {
  store.commit('PlaybackStore/setIsPlaying', true)
  await nextTick()
  await click()
  store.commit('PlaybackStore/setIsPlaying', false)
  store.commit('ContextStore/setIsScrolling', true)
  await nextTick()
  expect(getButton().classList).not.toContain('disabled')
  await vi.advanceTimersByTimeAsync(1000)
  expect(getButton().classList).toContain('disabled')
})

test('scrolling disables the button but does not mark it as busy', async () => {
  store.commit('ContextStore/setIsScrolling', true)
  await nextTick()
  expect(getButton().classList).toContain('disabled')
  expect(getButton().ariaBusy).toBe('false')
})
