import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import ProgressSlider from '@/reader/view/toolbar/ProgressSlider.vue'

test('a press that comes before the places on the line are counted leads to its place', async () => {
  const returnToParagraph = vi.spyOn(PublicationNavigateLogicService, 'returnToParagraph').mockResolvedValue()
  const counted = reactive({ fields: {} })
  const store = createStoreForTest({
    ProgressStore: {
      getters: {
        getExtraContentFields: () => () => counted.fields,
        getMergedCurrentRanges: () => () => [],
        getPreviousPositions: () => () => [],
      },
      actions: {
        initExtraContentFields: async () => {
          counted.fields = { para_1: { position: 0 }, para_2: { position: 40 }, para_3: { position: 90 } }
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
  const line = element.querySelector('.slider-container')!
  const { left, width } = line.getBoundingClientRect()
  for (const type of ['pointerdown', 'pointerup'])
    line.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX: left + width / 2 }))
  await expect.poll(() => returnToParagraph.mock.lastCall?.[2]).toEqual({ paragraphId: 'para_2' })
})
