import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { reactive } from 'vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import AnnInfoPopup from '@/materials/info/AnnInfoPopup.vue'
import { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

vi.mock('@/materials/info/ExtendedAnnotation.vue', () => ({ default: { render: () => null } }))

test('the info popup shows one of the remaining annotations after several were deleted at the same time', async () => {
  const annotationIds = ['a', 'b', 'c', 'd']
  const annotations = reactive(
    annotationIds.map((id) => new AnnotationMaterial({ id, start: '1.0', end: '1.9' })),
  )
  const store = createStoreForTest({
    AnnotationsStore: { getters: { getAnnotationViewsByBlockId: () => () => [...annotations] } },
    ManagePopupStore,
    MediaDetectorStore: { getters: { mediaSize: () => ({ narrow: false }) as never } },
    OpenParameterStore: { getters: { getPublicationId: () => 'book' } },
    ReadingSettingsStore: {
      getters: {
        getFontSize: () => 100,
        getReadingSettingsView: () => ({ autoPlayNotes: false }) as never,
        getWrappingReadingSettingsStyles: () => [],
      },
    },
  })
  const popupContext = {
    annotationIds,
    blockId: 'para_1',
    paraId: 'para_1',
    firstAttachableElementClass: '',
    secondAttachableElementClass: '',
  }
  await mountForTest(AnnInfoPopup, { store, props: { popupContext } })
  for (const position of ['2/4', '3/4', '4/4']) {
    await page.getByRole('button', { name: 'Next' }).click()
    await expect.element(page.getByText(position)).toBeVisible()
  }
  annotations.splice(0, 2)
  await expect.element(page.getByText('2/2')).toBeVisible()
})
