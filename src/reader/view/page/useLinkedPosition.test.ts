import { expect, test, vi } from 'vitest'
import { shallowRef } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { mountForTest } from '@/layouts/mountForTest'
import { PublicationLogicService } from '@/reader/following/PublicationLogicService'
import { useLinkedPosition } from '@/reader/view/page/useLinkedPosition'

test.each([
  ['the book then opens there', 'fox', ['openPosition']],
  ['a book that the user has opened since then does not move', 'owl', []],
])('if the last reading position loads only after the text, %s', async (_title, openId, expectedSteps) => {
  vi.spyOn(PublicationLogicService, 'openPlayPopup').mockResolvedValue()
  const positionLoading = PromiseUtils.createDeferred()
  const steps: string[] = []
  const publicationId = shallowRef('fox')
  const store = createStoreForTest({
    ContextStore: { getters: { getIsMetaBlockInViewport: () => true } },
    OpenParameterStore: {
      getters: {
        getEditMode: () => false,
        getParaId: () => '',
        getPublicationId: () => publicationId.value,
        getPublicationType: () => 'Book',
      },
      mutations: { changeIsOpenFromLink: () => {} },
      actions: { buildOpenParameters: async () => void steps.push('openPosition') },
    },
    ProgressStore: {
      actions: {
        loadPreviousReadingPosition: async () => {
          await positionLoading.promise
          return { openLocator: '38.0.1', requiredLocator: '', readingArea: null }
        },
      },
    },
    PublicationStore: { mutations: { setIsApplyAllParams: () => void steps.push('completeOpening') } },
  })
  const applied = PromiseUtils.createDeferred()
  await mountForTest(
    {
      setup() {
        const applyLinkOrComplete = useLinkedPosition({ slug: 'fox' })
        void applyLinkOrComplete({}, { isFirst: true }).then(applied.resolve)
        return () => null
      },
    },
    { store },
  )
  publicationId.value = openId
  positionLoading.resolve()
  await applied.promise
  expect(steps).toEqual(expectedSteps)
})
