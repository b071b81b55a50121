import { expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { drafts } from '@/data/drafts'
import { AnnotationsStore } from '@/materials/AnnotationsStore'
import { findDraft, reopenDraft } from '@/materials/notes/noteDraft'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'

test('`reopenDraft` opens the note editor when the user sees the tab, unless another tab removes the draft at the same time', async () => {
  await FeatureDetectorService.init()
  const openPopup = vi.fn(async () => undefined)
  const store = createStoreForTest({
    AnnotationsStore,
    ManagePopupStore: { getters: { isPopupOpened: () => () => false }, actions: { openPopup } },
    MaterialsStore: { actions: { setSelectedLocator: async () => undefined } },
    PlaybackStore: { actions: { pause: async () => undefined } },
  })
  const key = drafts.getKey('b')
  const draft = JSON.stringify({ locator: '1.0.4', basis: '', note: '<p>Cold</p>', tags: [], categoryId: 3 })

  localStorage.setItem(key, draft)
  vi.spyOn(navigator.locks, 'query').mockImplementationOnce(async () => {
    // The editor that wrote the draft removes it, and then releases its lock.
    localStorage.removeItem(key)
    return { held: [] }
  })
  await reopenDraft(store, 'b')
  expect(openPopup).not.toHaveBeenCalled()

  localStorage.setItem(key, draft)
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  // The notes can be loaded several times while the tab is hidden.
  const reopenings = Promise.all([reopenDraft(store, 'b'), reopenDraft(store, 'b')])
  await new Promise((resolve) => setTimeout(resolve))
  expect(openPopup).not.toHaveBeenCalled()
  hidden.mockRestore()
  document.dispatchEvent(new Event('visibilitychange'))
  await reopenings
  expect(openPopup).toHaveBeenCalledOnce()
})

test.each([
  ['a new note at the same words', true, { locator: '1.0.4' }],
  ['a new note at other words', false, { locator: '2.0.4' }],
  ['an existing note at the same words', false, { locator: '1.0.4', annotationId: 'a' }],
])('the editor of %s opens with the draft of a new note: %s', (_title, hasDraft, note) => {
  localStorage.setItem(drafts.getKey('b'), JSON.stringify({ locator: '1.0.4', note: '<p>Cold</p>' }))
  expect(findDraft('b', note) !== null).toBe(hasDraft)
})
