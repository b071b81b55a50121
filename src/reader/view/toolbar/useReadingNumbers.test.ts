import { expect, test } from 'vitest'
import { defineComponent, h } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { ProgressStore } from '@/progress/ProgressStore'
import { deserialize, RangeLocator } from '@/reader/text/LocatorModel'
import { useReadingNumbers } from '@/reader/view/toolbar/useReadingNumbers'

test('whoever signs in while he reads goes on seeing how far he is', async () => {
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
      },
    },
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
  const Numbers = defineComponent(() => {
    const { numbers } = useReadingNumbers({ bookId: publicationId, publicationType: 'Book' }, () => undefined)
    return () => h('p', `${numbers.percentage}%`)
  })
  const { element } = await mountForTest(Numbers, { store })
  const show = (area: string) =>
    store.commit('ProgressStore/setReadingArea', deserialize(area) as RangeLocator)
  show('1.0--2.0')
  await expect.poll(() => element.textContent).toBe('10%')
  store.commit('ProgressStore/resetStore')
  show('5.0--6.0')
  await expect.poll(() => element.textContent).toBe('50%')
})
