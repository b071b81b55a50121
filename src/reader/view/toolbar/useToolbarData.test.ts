import { expect, test } from 'vitest'
import { defineComponent, h } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { getReadingDayKey } from '@/data/documents/getReadingDayKey'
import { ProgressStore } from '@/progress/ProgressStore'
import { ReadingRecord } from '@/progress/record/ReadingRecord'
import { deserialize, RangeLocator } from '@/reader/text/LocatorModel'
import { useToolbarData } from '@/reader/view/toolbar/useToolbarData'

test('after a sign-in, the toolbar shows the progress and the reading time of the new account', async () => {
  const publicationId = 'fox'
  const store = createStoreForTest({
    ProgressStore: {
      ...ProgressStore,
      actions: {
        ...ProgressStore.actions,
        async initExtraContentFields({ commit }) {
          const extraContentFields = { para_1: { position: 10 }, para_5: { position: 50 } } as never
          commit('ProgressStore/setExtraContentFields', { publicationId, extraContentFields })
        },
        async fillPublicationProgressById({ commit }, publication) {
          const studyItemWordsCountByDates = { [getReadingDayKey(Date.now())]: { wordsCount: 1400 } }
          const publicationProgress = new ReadingRecord({ ranges: [], studyItemWordsCountByDates })
          commit('ProgressStore/setPublicationProgress', { ...publication, publicationProgress })
        },
      },
    },
    UserStore: { getters: { isLoggedIn: () => true } },
    BookStore: { getters: { isParaOutEndContent: () => () => false } },
    CompilationsStore: { getters: { isEditMode: () => false } },
    PublicationStore: {
      getters: {
        isCompactData: () => false,
        getBookInfoView: () => () => null,
        getLastContentParagraph: () => () => 'para_9',
        getMeta: () => () => null,
        getMiddleParaIdNum: () => (start: RangeLocator['startLocator']) => parseInt(start.serialize()),
      },
    },
  })
  const ToolbarData = defineComponent(() => {
    const { toolbarData } = useToolbarData(
      { bookId: publicationId, publicationType: 'Book' },
      () => undefined,
    )
    return () => h('p', `${toolbarData.percentage}% ${toolbarData.readToday}`)
  })
  const { element } = await mountForTest(ToolbarData, { store })
  const setReadingArea = (area: string) =>
    store.commit('ProgressStore/setReadingArea', deserialize(area) as RangeLocator)
  store.commit('ProgressStore/setMetaBlockInViewPort', false)
  setReadingArea('5.0--6.0')
  await expect.poll(() => element.textContent).toBe('50% 0:00')
  store.commit('ProgressStore/resetStore')
  setReadingArea('5.0--6.0')
  await expect.poll(() => element.textContent).toBe('50% 0:10')
})
