import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import CompilationItemMenu from '@/compilations/menu/CompilationItemMenu.vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import { HttpClient } from '@/data/HttpClient'
import { mountForTest } from '@/layouts/mountForTest'

const conditions = { isInReader: false, isAdmin: false, isOnline: true, isDevice: false }
const getCompilationAudioLink = vi.fn(async () => 'https://other.test/sound.m4a')
const share = vi.fn(async () => 'https://reader.test/shared/')

beforeEach(() => {
  Object.assign(conditions, { isInReader: false, isAdmin: false, isOnline: true, isDevice: false })
  document.body.insertAdjacentHTML('beforeend', '<button id="opener">…</button>')
})
afterEach(() => {
  document.querySelector('#opener')?.remove()
  vi.restoreAllMocks()
})

async function openMenu(context: object = {}) {
  const store = createStoreForTest({
    ManagePopupStore,
    ContextStore: {
      getters: {
        appState: () =>
          conditions.isInReader ? RouteNames.PRESENT_PUBLICATION : RouteNames.MANAGE_COMPILATION,
        isOnline: () => conditions.isOnline,
        isDevice: () => conditions.isDevice,
      },
    },
    UserStore: { getters: { isUserAdmin: () => conditions.isAdmin } },
    CompilationsStore: { actions: { getCompilationAudioLink, share } },
  })
  const popupContext = { activatorSelector: '#opener', compilation: { id: 'compilation-1' }, ...context }
  await store.dispatch('ManagePopupStore/openPopup', { name: 'CompilationItemMenu', popupContext })
  await mountForTest(CompilationItemMenu, { store, props: { popupContext } })
  const buttons = () => [...document.querySelectorAll<HTMLElement>('.compilation-item-menu .menu-item')]
  await expect.poll(() => buttons().length).toBeGreaterThan(0)
  return {
    getLabels: () => buttons().map(({ innerText }) => innerText.trim()),
    click: (label: string) =>
      buttons()
        .find(({ innerText }) => innerText.includes(label))
        ?.click(),
    getOpenPopups: () => store.getters['ManagePopupStore/getOpenedPopups'].map(({ name }) => name),
  }
}

const ownItems = ['Edit', 'Share', 'Change cover', 'Duplicate', 'Delete compilation']

test.each([
  ['in a list', {}, {}, ownItems],
  ['for an administrator', { isAdmin: true }, {}, ownItems.toSpliced(3, 0, 'Make as default')],
  ['for an administrator offline', { isAdmin: true, isOnline: false }, {}, ownItems],
  ['in the reader', { isInReader: true }, { audio: true }, ['Download audio file', 'Print', 'Share']],
  ['in the reader, without narration', { isInReader: true }, {}, ['Print', 'Share']],
  ['in the reader on a phone', { isInReader: true, isDevice: true }, { audio: true }, ['Share']],
])(
  'the menu of a compilation contains only the available items %s',
  async (_title, changes, context, expected) => {
    Object.assign(conditions, changes)
    const { getLabels } = await openMenu(context)
    expect(getLabels()).toEqual(expected)
  },
)

test('the menu saves the audio as a file and shows the progress until it is ready', async () => {
  conditions.isInReader = true
  const audioFile = Promise.withResolvers<{ data: Blob }>()
  vi.spyOn(HttpClient, 'get').mockReturnValue(audioFile.promise as never)
  const saved: string[] = []
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    saved.push(this.download, new URL(this.href).protocol)
  })
  const { click, getLabels, getOpenPopups } = await openMenu({ audio: true })
  click('Download')
  await expect.poll(() => getLabels()[0]).toBe('Generating audio...')
  audioFile.resolve({ data: new Blob(['tone']) })
  await expect.poll(getOpenPopups).toEqual([])
  expect(saved).toEqual(['audio.m4a', 'blob:'])
})

test('the menu item "Share" shares the compilation before it shows the link', async () => {
  const { click, getOpenPopups } = await openMenu()
  click('Share')
  await expect.poll(getOpenPopups).toEqual(['SocialSharingPopup'])
  expect(share).toHaveBeenCalledWith(expect.anything(), 'compilation-1')
})
