import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { effectScope, h, nextTick, onErrorCaptured, shallowRef } from 'vue'
import { protectUnsavedText } from '@/controls/popups/unsavedText'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import { drafts } from '@/data/drafts'
import { mountForTest } from '@/layouts/mountForTest'
import { AnnotationsStore } from '@/materials/AnnotationsStore'
import { autosaveDraft } from '@/materials/notes/noteDraft'
import { normalizeHashtags } from '@/materials/notes/noteHashtags'
import CreateAnnotationPopup from '@/materials/notes/CreateAnnotationPopup.vue'
import { saveNote } from '@/materials/notes/saveNote'
import { createMaterialsForTest } from '@/materials/createMaterialsForTest'
import { AnnotationCategory } from '@/materials/records/AnnotationCategory'
import { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import { createRawNoteHashtag, NoteHashtagMaterial } from '@/materials/records/NoteHashtagMaterial'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { deserialize, type InTextRangeLocator } from '@/reader/text/LocatorModel'

const locator = deserialize('1.0.4') as InTextRangeLocator

afterEach(() => {
  vi.restoreAllMocks()
})

test('a note that cannot be saved yet is shown with its new hashtags, and saved when the device is online again', async () => {
  const materials = createMaterialsForTest()
  const { store, bookId } = materials
  await materials.load()
  await store.dispatch('MaterialsStore/setSelectedLocator', { locator })
  const { respond } = materials
  materials.respond = async () => ({ ok: false, status: 200, statusText: 'OK', data: null })
  const data = store.getters['AnnotationsStore/getEditingAnnotationData']
  const hashtags = [{ name: 'rain' }, { name: 'sea' }]
  await saveNote(store, { annotation: null, data: { ...data, categoryId: 3 }, note: '<p>a</p>', hashtags })
  const getNotes = () => store.getters['AnnotationsStore/getFlattenedAnnListViews'](bookId)
  expect(getNotes()).toMatchObject([{ note: '<p>a</p>', category: 3, noteHashtags: hashtags }])

  materials.respond = respond
  OnlineStatusMonitor.setOnline()
  const getHashtagIds = () => store.getters['NoteHashtagsStore/getAllNoteHashtags'].map(({ id }) => id)
  await expect
    .poll(async () => {
      await materials.load()
      return getHashtagIds()
    })
    .toEqual(getNotes()[0]?.noteHashtags.map(({ id }) => id))
  expect(store.getters['NoteHashtagsStore/getUpdatedHashtags']).toEqual([])
})

test('the draft of a note stays on the device until the note is saved', async () => {
  const materials = createMaterialsForTest()
  const { store, bookId, respond } = materials
  await materials.load()
  const readDraft = () => localStorage.getItem(drafts.getKey(bookId))
  const draft = { locator: '1.0.4', basis: '', note: '<p>a</p>', tags: [], categoryId: 3 }
  const editor = effectScope()
  editor.run(() => void autosaveDraft(bookId, () => draft))
  await expect.poll(readDraft).not.toBeNull()

  materials.respond = async () => ({ ok: false, status: 200, statusText: 'OK', data: null })
  await store.dispatch('AnnotationsStore/processAddAnnotation', { locator, note: draft.note })
  let draftDuringSave: string | null = null
  materials.respond = (...request) => {
    draftDuringSave = readDraft()
    return respond(...request)
  }
  editor.stop()
  await expect.poll(readDraft).toBeNull()
  expect(draftDuringSave).toContain(draft.note)
})

const mood = new AnnotationCategory({ id: 3, name: 'Mood' })

function createEditorStore(save: () => Promise<void>, openedPopup?: string, categories = shallowRef([mood])) {
  const openSystemExceptionToaster = vi.fn(async () => undefined)
  const store = createStoreForTest({
    AnnotationsStore: {
      ...AnnotationsStore,
      actions: { ...AnnotationsStore.actions, processAddAnnotation: save, processChangeAnnotation: save },
    },
    BookStore: {
      getters: {
        getTextWithContextByLocators: () => () => ({ text: 'Words' }),
        getParaDirection: () => () => 'ltr',
      },
    },
    CategoriesStore: {
      getters: {
        getShownCategories: () => categories.value,
        getAnnClassByCategoryId: () => String,
        getCategoryById: () => () => mood,
        getCategoryColorById: () => () => '#fefe3c',
      },
    },
    ManagePopupStore: {
      getters: { isPopupOpened: () => (name) => name === openedPopup },
      actions: { openSystemExceptionToaster, closePopup: async () => undefined },
    },
    MaterialsStore: { getters: { getSelectedLocator: () => locator } },
    MediaDetectorStore: {
      getters: { mediaSize: () => ({ narrow: false, normal: false, wide: true }) as never },
    },
    NoteHashtagsStore: {
      getters: {
        getAllNoteHashtags: () => [],
        getBuildedNoteHashtags:
          () =>
          (tags = []) =>
            tags.map((tag) => new NoteHashtagMaterial(tag)),
      },
      actions: {
        addNoteHashtagsForUser: async () => undefined,
        clearUpdatedNoteHashtags: async () => undefined,
      },
    },
    OpenParameterStore: { getters: { getPublicationId: () => 'b' } },
    ReadingSettingsStore: {
      getters: { getWrappingReadingSettingsStyles: () => [], getFontSize: () => 100 },
    },
  })
  return { store, openSystemExceptionToaster }
}

async function mountPopup(
  save: () => Promise<void>,
  annotation: AnnotationMaterial | null = null,
  openedPopup?: string,
) {
  const { store, openSystemExceptionToaster } = createEditorStore(save, openedPopup)
  const onPopupEvent = vi.fn()
  if (annotation) store.commit('AnnotationsStore/addAnnotation', { annotation, bookId: 'b' })
  const props = { popupContext: { annotation, menuPosition: {} }, onPopupEvent }
  await mountForTest(CreateAnnotationPopup, { store, props })
  const find = (selector: string) =>
    document.querySelector<HTMLElement>(`.create-annotation-popup ${selector}`)
  await expect.poll(() => find('.ql-editor')).not.toBeNull()
  return { store, onPopupEvent, openSystemExceptionToaster, find }
}

test('a note that could not be added to the store stays in the editor and can be saved again', async () => {
  let rejectSave = (_error: Error): void => undefined
  const save = vi.fn(() => new Promise<void>((_, reject) => (rejectSave = reject)))
  const { store, onPopupEvent, openSystemExceptionToaster, find } = await mountPopup(save)
  expect(find('.chip-item')?.textContent).toContain('Words')
  find('.ql-editor p')!.textContent = 'entered'
  await expect.poll(() => store.getters['AnnotationsStore/getEditingAnnotationShowCommentIcon']).toBe(true)

  // A double click must save the note only once.
  find('.btn-primary')?.click()
  find('.btn-primary')?.click()
  rejectSave(new Error('No block'))
  await expect.poll(() => openSystemExceptionToaster.mock.calls.length).toBe(1)
  expect([onPopupEvent.mock.calls.length, find('.ql-editor')?.textContent]).toEqual([0, 'entered'])

  save.mockImplementation(async () => {
    const annotation = new AnnotationMaterial({ start: '1.0', end: '1.4' })
    store.commit('AnnotationsStore/addAnnotation', { annotation, bookId: 'b' })
    await new Promise(() => undefined)
  })
  find('.btn-primary')?.click()
  await expect.poll(() => onPopupEvent.mock.calls.length).toBe(1)
  expect(save.mock.lastCall).toMatchObject([expect.anything(), { note: '<p>entered</p>', categoryId: 3 }])
  expect(save).toHaveBeenCalledTimes(2)
})

test('if the editor cannot be opened after the categories have loaded, the error is reported', async () => {
  const categories = shallowRef<AnnotationCategory[]>([])
  const { store } = createEditorStore(async () => undefined, undefined, categories)
  const onError = vi.fn((_error: Error) => false)
  const setup = () => {
    onErrorCaptured(onError)
    return () => h(CreateAnnotationPopup, { popupContext: { annotation: null, menuPosition: {} as never } })
  }
  await mountForTest({ setup }, { store })
  const error = new Error('No quote')
  vi.spyOn(store, 'dispatch').mockRejectedValueOnce(error)
  categories.value = [mood]
  await expect.poll(() => onError.mock.lastCall?.[0]).toBe(error)
})

test.each([
  ['a name is entered', PopupNames.CREATE_CATEGORY, true, 0],
  ['the category popup is open, but no name is entered', PopupNames.CREATE_CATEGORY, false, 1],
  ['there is unsaved text in the reader, but no category popup', undefined, true, 1],
])(
  'a note can be saved unless the user is naming a new category: %s',
  async (_title, openedPopup, isUnsaved, times) => {
    const editor = effectScope()
    onTestFinished(() => editor.stop())
    editor.run(() => protectUnsavedText(() => isUnsaved))
    const save = vi.fn(async () => undefined)
    const { find } = await mountPopup(save, null, openedPopup)
    const button = find('.btn-primary')!
    expect(button.ariaDisabled).toBe(times ? null : 'true')
    button.click()
    await expect.poll(() => save.mock.calls.length).toBe(times)
  },
)

test('a click next to the editor does not close it while there is unsaved text or an unsaved hashtag', async () => {
  const { onPopupEvent, find } = await mountPopup(async () => undefined)
  const clickNextToEditor = () =>
    userEvent.click(document.querySelector('.v-overlay__scrim')!, { position: { x: 5, y: 5 } })
  await userEvent.type(find('.ql-editor')!, 'entered')
  await userEvent.click(find('.multi-select input')!)
  await userEvent.keyboard('{Escape}')
  await clickNextToEditor()
  expect(onPopupEvent).not.toHaveBeenCalled()
  await userEvent.clear(find('.ql-editor')!)
  await userEvent.type(find('.multi-select input')!, 'rain{Enter}{Escape}')
  await clickNextToEditor()
  expect(onPopupEvent).not.toHaveBeenCalled()
  await userEvent.click(find('.multi-select .v-chip__close')!)
  await clickNextToEditor()
  await expect.poll(() => onPopupEvent.mock.calls.length).toBe(1)
})

test('the focus stays in the hashtag field after the user has added a hashtag', async () => {
  const { find } = await mountPopup(async () => undefined)
  await expect.poll(() => document.activeElement).toBe(find('.ql-editor'))
  const field = find('.multi-select input')!
  await userEvent.type(field, 'rain{Enter}')
  await expect.poll(() => find('.multi-select-wrapper .counter')?.textContent).toBe('1/5')
  expect(find('.v-chip__close')?.ariaLabel).toBe('Delete: rain')
  await new Promise(requestAnimationFrame)
  expect(document.activeElement).toBe(field)
})

test('saving a new hashtag keeps the text that another device has saved while the editor was open', async () => {
  const opened = new AnnotationMaterial({ start: '1.0', end: '1.4', category: 3, note: '<p>old</p>' })
  const save = vi.fn(() => new Promise<void>(() => undefined))
  const { store, find } = await mountPopup(save, opened)
  const annotation = new AnnotationMaterial({ ...opened, note: '<p>new</p>' })
  store.commit('AnnotationsStore/changeAnnotation', { annotation, bookId: 'b' })
  await expect.poll(() => find('.ql-editor')?.textContent).toBe('new')
  await userEvent.type(find('.multi-select input')!, 'rain{Enter}')
  find('.btn-primary')?.click()
  await expect.poll(() => save.mock.calls).toHaveLength(1)
  const saved = { annotation, note: '<p>new</p>', noteHashtags: [{ name: 'rain' }] }
  expect(save.mock.lastCall).toMatchObject([expect.anything(), saved])
})

test.each([
  ['<p>theirs</p>', '<p>mine</p><p>theirs</p>'],
  ['<p>mine</p>', '<p>mine</p>'],
])(
  'if another device changes a note to %s while the user writes "mine", %s is saved, with the hashtags and the category of this device',
  async (theirNote, savedNote) => {
    const opened = new AnnotationMaterial({ start: '1.0', end: '1.4', category: 3, note: '<p>old</p>' })
    const save = vi.fn(() => new Promise<void>(() => undefined))
    const { store, find } = await mountPopup(save, opened)
    await userEvent.type(find('.multi-select input')!, 'rain{Enter}')
    find('.ql-editor p')!.textContent = 'mine'
    await expect.poll(() => localStorage.getItem('noteDraft_b')).toContain('mine')
    const data = { ...store.getters['AnnotationsStore/getEditingAnnotationData'], categoryId: 4 }
    await store.dispatch('AnnotationsStore/changeEditingAnnotationData', data)
    const theirs = { category: 2, note: theirNote, noteHashtags: [createRawNoteHashtag({ name: 'sea' })] }
    const annotation = new AnnotationMaterial({ ...opened, ...theirs })
    store.commit('AnnotationsStore/changeAnnotation', { annotation, bookId: 'b' })
    await nextTick()
    find('.btn-primary')?.click()
    await expect.poll(() => save.mock.calls).toHaveLength(1)
    const saved = { note: savedNote, noteHashtags: [{ name: 'rain' }], categoryId: 4 }
    expect(save.mock.lastCall).toMatchObject([expect.anything(), saved])
  },
)

const rain = { id: '1', name: 'rain' }

test.each([
  ['an entered name becomes the existing hashtag', [' rain '], [rain]],
  ['a name that is entered twice is added once', [rain, 'rain', { name: 'sea' }], [rain, { name: 'sea' }]],
  [
    'blank names, and names after the second one, are left out',
    [' ', 'a', 'b', 'c'],
    [{ name: 'a' }, { name: 'b' }],
  ],
])('normalizeHashtags converts the entries of the hashtag field: %s', (_title, entries, hashtags) => {
  expect(normalizeHashtags(entries, [rain], 2)).toEqual(hashtags)
})
