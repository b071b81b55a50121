import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import ProgressSlider from '@/reader/view/toolbar/ProgressSlider.vue'

test('a click on the slider opens the right paragraph even before the positions are calculated', async () => {
  const returnToParagraph = vi.spyOn(PublicationNavigateLogicService, 'returnToParagraph').mockResolvedValue()
  const calculated = reactive({ fields: {} })
  const store = createStoreForTest({
    ProgressStore: {
      getters: {
        getExtraContentFields: () => () => calculated.fields,
        getMergedCurrentRanges: () => () => [],
        getPreviousPositions: () => () => [],
      },
      actions: {
        initExtraContentFields: async () => {
          calculated.fields = { para_1: { position: 0 }, para_2: { position: 40 }, para_3: { position: 90 } }
        },
      },
    },
    BookmarkStore: { getters: { getBookBookmarks: () => () => [] } },
    PlaybackStore: { actions: { pause: async () => undefined } },
  })
  const { element } = await mountForTest(ProgressSlider, {
    store,
    props: { bookId: 'fox', publicationType: 'Book', position: 0 },
  })
  const slider = element.querySelector('.slider-container')!
  const { left, width } = slider.getBoundingClientRect()
  for (const type of ['pointerdown', 'pointerup'])
    slider.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX: left + width / 2 }))
  await expect.poll(() => returnToParagraph.mock.lastCall?.[2]).toEqual({ paragraphId: 'para_2' })
})
