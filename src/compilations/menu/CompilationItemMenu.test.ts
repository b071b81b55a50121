import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import CompilationItemMenu from '@/compilations/menu/CompilationItemMenu.vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import { HttpClient } from '@/data/HttpClient'
import { mountForTest } from '@/layouts/mountForTest'

const facts = { isInReader: false, isAdmin: false, isOnline: true, isDevice: false }
const getCompilationAudioLink = vi.fn(async () => 'https://other.test/sound.m4a')
const share = vi.fn(async () => 'https://reader.test/shared/')

beforeEach(() => {
  Object.assign(facts, { isInReader: false, isAdmin: false, isOnline: true, isDevice: false })
  document.body.insertAdjacentHTML('beforeend', '<button id="opener">…</button>')
})
afterEach(() => {
  document.querySelector('#opener')?.remove()
  vi.restoreAllMocks()
})

async function open(context: object = {}) {
  const store = createStoreForTest({
    ManagePopupStore,
    ContextStore: {
      getters: {
        appState: () => (facts.isInReader ? RouteNames.PRESENT_PUBLICATION : RouteNames.MANAGE_COMPILATION),
        isOnline: () => facts.isOnline,
        isDevice: () => facts.isDevice,
      },
    },
    UserStore: { getters: { isUserAdmin: () => facts.isAdmin } },
    CompilationsStore: { actions: { getCompilationAudioLink, share } },
  })
  const popupContext = { activatorSelector: '#opener', compilation: { id: 'compilation-1' }, ...context }
  await store.dispatch('ManagePopupStore/openPopup', { name: 'CompilationItemMenu', popupContext })
  await mountForTest(CompilationItemMenu, { store, props: { popupContext } })
  const buttons = () => [...document.querySelectorAll<HTMLElement>('.compilation-item-menu .menu-item')]
  await expect.poll(() => buttons().length).toBeGreaterThan(0)
  return {
    readEntries: () => buttons().map(({ innerText }) => innerText.trim()),
    press: (label: string) =>
      buttons()
        .find(({ innerText }) => innerText.includes(label))
        ?.click(),
    getOpened: () => store.getters['ManagePopupStore/getOpenedPopups'].map(({ name }) => name),
  }
}

const own = ['Edit', 'Share', 'Change cover', 'Duplicate', 'Delete compilation']

test.each([
  ['in a list', {}, {}, own],
  ['for an administrator', { isAdmin: true }, {}, own.toSpliced(3, 0, 'Make as default')],
  ['for an administrator offline', { isAdmin: true, isOnline: false }, {}, own],
  ['in the reader', { isInReader: true }, { audio: true }, ['Download audio file', 'Print', 'Share']],
  ['in the reader, without a voice', { isInReader: true }, {}, ['Print', 'Share']],
  ['in the reader on the phone', { isInReader: true, isDevice: true }, { audio: true }, ['Share']],
])('what the menu holds %s', async (_case, given, context, entries) => {
  Object.assign(facts, given)
  const { readEntries } = await open(context)
  expect(readEntries()).toEqual(entries)
})

test('the sound is saved as a file, and the menu tells of it until then', async () => {
  facts.isInReader = true
  const sound = Promise.withResolvers<{ data: Blob }>()
  vi.spyOn(HttpClient, 'get').mockReturnValue(sound.promise as never)
  const saved: string[] = []
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    saved.push(this.download, new URL(this.href).protocol)
  })
  const { press, readEntries, getOpened } = await open({ audio: true })
  press('Download')
  await expect.poll(() => readEntries()[0]).toBe('Generating audio...')
  sound.resolve({ data: new Blob(['tone']) })
  await expect.poll(getOpened).toEqual([])
  expect(saved).toEqual(['audio.m4a', 'blob:'])
})

test('a compilation is shared before its link is shown', async () => {
  const { press, getOpened } = await open()
  press('Share')
  await expect.poll(getOpened).toEqual(['SocialSharingPopup'])
  expect(share).toHaveBeenCalledWith(expect.anything(), 'compilation-1')
})
