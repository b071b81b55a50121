/*
 * Runs the popup for creating a compilation in a browser, with the real popup store but mocked
 * compilation actions. `openPopups` builds the store, opens two popups, mounts the component and
 * returns helpers that click and count. The tests then follow a save through validation, creation,
 * appending and closing. The mocks are shared by the tests, so their calls are cleared before each
 * one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import CreateCompilationPopup from '@/compilations/popups/CreateCompilationPopup.vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { mountForTest } from '@/layouts/mountForTest'

const create = vi.fn(async () => ({ _id: 'compilation-1' }) as never)
const initCompilations = vi.fn(async () => undefined)
const appendSelectionHandler = vi.fn(async () => undefined)
const openToaster = vi.fn(async () => undefined)

// Clears only the recorded calls. The implementations stay, so `create` still resolves with
// `compilation-1`.
beforeEach(() => void vi.clearAllMocks())

async function openPopups(data?: object) {
  const store = createStoreForTest({
    ManagePopupStore: { ...ManagePopupStore, actions: { ...ManagePopupStore.actions, openToaster } },
    MediaDetectorStore,
    OpenParameterStore: { getters: { getPublicationId: () => 'the-tall-chair' } },
    CompilationsStore: { actions: { create, initCompilations, appendSelectionHandler } },
  })
  const popupContext = { data } as never
  // Two popups are open at the start, so a count of 0 proves that a successful save closes both,
  // and 2 that a failed one closes neither.
  for (const name of [PopupNames.ADD_TO_COMPILATION_POPUP, PopupNames.CREATE_COMPILATION_POPUP] as const) {
    await store.dispatch('ManagePopupStore/openPopup', { name, popupContext })
  }
  await mountForTest(CreateCompilationPopup, { store, props: { popupContext } })
  const find = (selector: string) => document.querySelector<HTMLInputElement>(selector)!
  // `find` hides a missing element behind `!`, so the input must be rendered before a test uses
  // it.
  await expect.poll(() => find('input[name=title]')).toBeTruthy()
  return {
    find,
    save: () => find('.popup-footer .v-btn:last-child').click(),
    countPopups: () => store.getters['ManagePopupStore/getOpenedPopups'].length,
  }
}

test('a compilation is only created with a title, and then receives the selected text', async () => {
  const selection = { type: 'Selection' }
  const { find, save, countPopups } = await openPopups({ selection })
  save()
  await expect.poll(() => find('.text-field-message').textContent).toBe('Enter title')
  expect(create).not.toHaveBeenCalled()

  await userEvent.type(find('input[name=title]'), 'Ovens')
  // Both clicks happen before anything is awaited, so the second arrives while the first save is
  // still running. It must not create another compilation.
  save()
  save()
  await expect.poll(countPopups).toBe(0)
  expect(create).toHaveBeenCalledExactlyOnceWith(expect.anything(), {
    compilation: { title: 'Ovens', description: '' },
  })
  expect(appendSelectionHandler).toHaveBeenCalledExactlyOnceWith(expect.anything(), {
    compilationId: 'compilation-1',
    selection,
    bookId: 'the-tall-chair',
  })
})

test('the popup stays open with its text if the compilation could not be created', async () => {
  // Only the first call rejects. The second save below uses the default implementation and
  // succeeds.
  create.mockRejectedValueOnce(new Error('no connection'))
  const { find, save, countPopups } = await openPopups()
  await userEvent.type(find('input[name=title]'), 'Ovens')
  save()
  await expect.poll(() => openToaster.mock.calls.length).toBe(1)
  expect(find('input[name=title]').value).toBe('Ovens')
  expect(countPopups()).toBe(2)
  save()
  await expect.poll(countPopups).toBe(0)
})
