import { expect, test } from 'vitest'
import { defineComponent, reactive } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { mountForTest } from '@/layouts/mountForTest'
import { useSearchDescription } from '@/reader/view/page/useSearchDescription'

test('a description that loads slowly does not replace that of the next publication', async () => {
  const page = reactive({ publicationId: 'slow', isTextShown: false })
  const slowLoading = PromiseUtils.createDeferred()
  const store = createStoreForTest({
    ContextStore: {
      getters: { getIsPresentPublicationMounted: () => page.isTextShown },
      actions: {
        getBookPageHeadInfo: async (_store, meta) => {
          if (meta?.id === 'slow') await slowLoading.promise
          return { title: meta?.id ?? '', meta: [], link: [] }
        },
      },
    },
    OpenParameterStore: { getters: { getPublicationId: () => page.publicationId } },
    PublicationStore: { getters: { getMeta: () => (id) => ({ id }) as never } },
  })
  let description!: ReturnType<typeof useSearchDescription>
  const view = defineComponent(() => {
    description = useSearchDescription()
    return () => null
  })
  await mountForTest(view, { store })
  const getTitle = () => description.value?.head.title
  expect(getTitle()).toBeUndefined()

  page.isTextShown = true
  await Promise.resolve()
  page.publicationId = 'next'
  await expect.poll(getTitle).toBe('next')
  slowLoading.resolve()
  await PromiseUtils.wait(0)
  expect(getTitle()).toBe('next')
})
