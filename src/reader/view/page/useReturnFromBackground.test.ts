import { expect, onTestFinished, test, vi } from 'vitest'
import { defineComponent, nextTick } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { PublicationScrollLogicService } from '@/reader/following/PublicationScrollLogicService'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { useReturnFromBackground } from '@/reader/view/page/useReturnFromBackground'

test.each([
  ['is playing', true, []],
  ['was paused while the page was hidden', true, [false]],
  ['was started and paused while the page was hidden', false, [true, false]],
])(
  'a page that is visible again scrolls to the spoken word if the narration %s',
  async (_title, isPlayingAtFirst, changes) => {
    const page = document.documentElement
    page.classList.add('publication-scroll')
    const store = createStoreForTest({
      ContextStore: {
        state: () => ({ isWebBackground: true }),
        getters: { isWebBackground: (state) => state.isWebBackground, isAppInBackground: () => false },
        mutations: {
          setIsScrolling: () => undefined,
          setWebBackgroundMode: (state, isHidden) => void (state.isWebBackground = isHidden),
        },
      },
      OpenParameterStore: { getters: { getPublicationId: () => 'book' } },
      PlaybackStore: {
        state: () => ({ isPlaying: isPlayingAtFirst }),
        getters: { isAudioPlaying: (state) => state.isPlaying, getCurrentLocator: () => '2.0.4' },
        mutations: { setIsPlaying: (state, isPlaying) => void (state.isPlaying = isPlaying) },
        actions: { showScrubberByLocator: async () => undefined },
      },
      PublicationStore,
    })
    const text = '<p style="height: 2000px">Here</p><p id="para_2" style="height: 3000px">Word</p>'
    const view = defineComponent(() => {
      useReturnFromBackground()
      return () => null
    })
    const { element, unmount } = await mountForTest(view, { store })
    element.insertAdjacentHTML('beforebegin', `<main>${text}</main>`)
    vi.useFakeTimers()
    onTestFinished(() => {
      vi.useRealTimers()
      unmount()
      document.querySelector('main')?.remove()
      page.classList.remove('publication-scroll')
    })

    // This scroll is still running when the page is visible again, and must not move the text away from the word.
    const oldScroll = PublicationScrollLogicService.animatedScrollToDelta(store, 700, 2000)
    for (const isPlaying of changes) {
      store.commit('PlaybackStore/setIsPlaying', isPlaying)
      await nextTick()
    }
    store.commit('ContextStore/setWebBackgroundMode', false)
    await vi.runAllTimersAsync()
    await oldScroll
    const top = document.getElementById('para_2')?.getBoundingClientRect().top
    expect(top).toBeCloseTo(64 + Math.round(screen.height / 3), -1)
  },
)
