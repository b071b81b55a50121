import { afterEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import TypoPopup from '@/compilations/typo/TypoPopup.vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { ShortenerService } from '@/data/ShortenerService'
import { mountForTest } from '@/layouts/mountForTest'
import { PublicationsRequestService } from '@/library/PublicationsRequestService'
import { deserialize, type InTextRangeLocator } from '@/reader/text/LocatorModel'

afterEach(() => {
  vi.restoreAllMocks()
})

async function mountPopup(openBookId = 'b') {
  const processAddAnnotation = vi.fn(async () => undefined)
  const openSuccessToaster = vi.fn(async () => undefined)
  const openSystemExceptionToaster = vi.fn(async () => undefined)
  const selectedText = { text: 'a long passage' }
  const store = createStoreForTest({
    AnnotationsStore: { actions: { processAddAnnotation } },
    BookStore: {
      getters: {
        getFullYrnUrl: () => () => '',
        getTextWithContextByLocators: () => () => ({ ...selectedText }),
        getParaMetaByLocator: () => () => ({ paraNum: '7' }),
      },
    },
    CategoriesStore: { getters: { getCategories: () => [] } },
    ContextStore: {
      getters: {
        aboutContext: () => ({ version: '2.1', buildNumber: '9' }) as never,
        getClientReaderUrl: () => 'https://reader.example/',
        brand: () => 'vorla',
        isOnline: () => true,
      },
    },
    LibraryStore: { getters: { getPublicationSlugById: () => () => 'sea' } },
    ManagePopupStore: { actions: { openSuccessToaster, openSystemExceptionToaster } },
    MediaDetectorStore: { getters: { mediaSize: () => ({ narrow: false }) as never } },
    OpenParameterStore: { getters: { getPublicationId: () => openBookId } },
    PublicationStore: { getters: { getMeta: () => () => ({ name: 'Sea' }) as never } },
    UserStore: { getters: { getUserId: () => 'u', getPublicUserId: () => 'u' } },
  })
  const locators = deserialize('12.5.155') as InTextRangeLocator
  const onPopupEvent = vi.fn()
  const props = { popupContext: { locators, bookId: 'b', paraId: 'para_12' }, onPopupEvent }
  await mountForTest(TypoPopup, { store, props })
  // The selected text is no longer rendered.
  selectedText.text = ''
  const popup = document.querySelector<HTMLElement>('.popup-typo-report')!
  const field = popup.querySelector('textarea')!
  const send = () => popup.querySelector<HTMLElement>('.popup-footer .v-btn:last-child')!.click()
  return {
    locators,
    processAddAnnotation,
    openSuccessToaster,
    openSystemExceptionToaster,
    onPopupEvent,
    field,
    send,
  }
}

test('a typo report can be sent again after a failure, and only one note is saved', async () => {
  vi.spyOn(ShortenerService, 'getShortUrl').mockResolvedValue('https://s.example/1')
  const sendTypoReport = vi.spyOn(PublicationsRequestService, 'sendTypoReport').mockResolvedValue(false)
  const popup = await mountPopup()
  const { field, send, processAddAnnotation, openSuccessToaster, onPopupEvent } = popup
  send()
  field.value = ' a < b & c\n\nagain '
  field.dispatchEvent(new Event('input'))
  await nextTick()
  send()
  await expect.poll(() => popup.openSystemExceptionToaster).toHaveBeenCalledOnce()
  expect([field.value.trim(), onPopupEvent.mock.calls.length]).toEqual(['a < b & c\n\nagain', 0])

  sendTypoReport.mockResolvedValue(true)
  send()
  send()
  await expect.poll(() => openSuccessToaster.mock.calls.length).toBe(1)
  expect(onPopupEvent).toHaveBeenCalledOnce()
  const note = '<p>a &lt; b &amp; c</p><p><br></p><p>again</p>'
  const added = [expect.anything(), { locator: popup.locators, categoryId: 4, note }]
  expect(processAddAnnotation.mock.calls).toEqual([added])
  const report = {
    userId: 'u',
    version: '2.1',
    buildNumber: '9',
    bookId: 'b',
    bookTitle: 'Sea',
    bookVersion: '',
    yrnLink: '',
    description: 'a < b & c\n\nagain',
    prevText: '',
    nextText: '',
    text: 'a long passage',
    paragraphId: 'para_12',
    paragraphNumber: '7',
    paragraphLink: 'https://s.example/1',
    range: '12.5.155',
    timestamp: expect.any(Number),
    fullText: ' a long passage ',
  }
  expect(sendTypoReport.mock.lastCall).toEqual([report])
  expect(Object.keys(sendTypoReport.mock.lastCall![0])).toEqual(Object.keys(report))
})

test('if the user opens another book while a typo report is being sent, that book does not get the note about the typo', async () => {
  vi.spyOn(ShortenerService, 'getShortUrl').mockResolvedValue('https://s.example/1')
  vi.spyOn(PublicationsRequestService, 'sendTypoReport').mockResolvedValue(true)
  const { field, send, processAddAnnotation, openSuccessToaster } = await mountPopup('other')
  field.value = 'again'
  field.dispatchEvent(new Event('input'))
  await nextTick()
  send()
  await expect.poll(() => openSuccessToaster).toHaveBeenCalledOnce()
  expect(processAddAnnotation).not.toHaveBeenCalled()
})
