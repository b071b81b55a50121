import { userEvent } from 'vitest/browser'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { defineComponent, h, onErrorCaptured } from 'vue'
import type { Router } from 'vue-router'
import ConfirmPopup from '@/controls/popups/ConfirmPopup.vue'
import LoadingView from '@/controls/popups/LoadingView.vue'
import '@/compilations/confirmRemovals'
import { collectEarlyToasters } from '@/controls/popups/earlyToasters'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { pagePopups } from '@/controls/popups/pagePopups'
import Popup from '@/controls/popups/Popup.vue'
import PopupHost from '@/controls/popups/PopupHost.vue'
import { setPopupTable } from '@/controls/popups/popupRegistry'
import Toaster from '@/controls/popups/toasters/Toaster.vue'
import { PopupNames, type PopupName } from '@/core/constants/navigation/PopupNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/store'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { mountForTest } from '@/layouts/mountForTest'
import ReturnToCourseToaster from '@/materials/courses/ReturnToCourseToaster.vue'

const removeSelection = vi.fn(async () => {})
const save = vi.fn(async () => {})

const createForm = (name: PopupName, persistent = false) =>
  defineComponent({
    props: { popupContext: { type: Object, required: true } },
    emits: ['popupEvent'],
    setup: (_props, { emit }) => {
      const close = () => emit('popupEvent', { type: 'close', data: { name } })
      return () =>
        h(
          Popup,
          { onPopupEvent: close, persistent, primaryLabel: 'Save', primaryFooterHandler: save },
          { 'additional-block': () => [h('input', { name: 'typed' }), h('input', { type: 'checkbox' })] },
        )
    },
  })
const ProfilePopup = createForm(PopupNames.PROFILE_POPUP)
const ContactUsPopup = createForm(PopupNames.CONTACT_US_POPUP, true)

let store: RootStore
let unmount: () => void
let router: Router

const open = (name: PopupName) => store.dispatch('ManagePopupStore/openPopup', { name })
const opened = () => store.getters['ManagePopupStore/getOpenedPopups'].map(({ name }) => name)
const find = (selector: string) => document.querySelector<HTMLElement>(selector)
const seen = (selector: string) => expect.poll(() => find(selector)).not.toBeNull()
const buttonOf = (label: string) =>
  [...document.querySelectorAll('button')].find((button) => button.textContent?.trim() === label)!

beforeEach(async () => {
  store = createStoreForTest({
    ManagePopupStore,
    MediaDetectorStore,
    CompilationsStore: { actions: { removeSelection } },
  })
  setPopupTable({
    ConfirmPopup: { load: async () => ({ default: ConfirmPopup }) },
    ContactUsPopup: { load: async () => ({ default: ContactUsPopup }) },
    LoadingView: { load: async () => ({ default: LoadingView }) },
    ProfilePopup: { load: async () => ({ default: ProfilePopup }) },
    ReturnToCourseToaster: { load: async () => ({ default: ReturnToCourseToaster }) },
    Toaster: { load: async () => ({ default: Toaster }) },
    Connect: {
      load: vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue({ default: ProfilePopup }),
    },
  })
  ;({ unmount, router } = await mountForTest(PopupHost, { store }))
})

afterEach(() => {
  unmount()
  vi.useRealTimers()
  vi.clearAllMocks()
})

test('confirming a removal does it and closes the popup; the page stands where it stood', async () => {
  document.body.insertAdjacentHTML('beforeend', '<div id="long" style="height: 5000px"></div>')
  scrollTo(0, 1200)
  const data = { compilationId: 'c1', paraId: 'para_2' }
  await store.dispatch('ManagePopupStore/openPopup', {
    name: PopupNames.CONFIRM_POPUP,
    popupContext: { type: 'Section', data },
  })
  await seen('.confirm-popup .content-title')
  expect(find('.confirm-popup')?.innerText).toContain('You will not be able to undo it')
  expect(document.documentElement.classList).toContain('overflow-y-hidden')
  expect(scrollY).toBe(1200)

  await userEvent.click(buttonOf('Ok'))
  expect(removeSelection).toHaveBeenCalledExactlyOnceWith(expect.anything(), data)
  expect(opened()).toEqual([])
  await expect.poll(() => document.documentElement.classList.contains('overflow-y-hidden')).toBe(false)
  expect(scrollY).toBe(1200)
  find('#long')?.remove()
})

test('who waits for a popup on a slow line sees that it is on its way', async () => {
  const code = Promise.withResolvers<{ default: typeof ProfilePopup }>()
  setPopupTable({
    LoadingView: { load: async () => ({ default: LoadingView }) },
    ProfilePopup: { load: () => code.promise },
  })
  await open(PopupNames.PROFILE_POPUP)
  await seen('.loader-wrapper')
  code.resolve({ default: ProfilePopup })
  await seen('[name=typed]')
  await expect.poll(() => find('.loader-wrapper')).toBeNull()
})

test('a press beside a popup and Escape close it, a press in a menu above it does not', async () => {
  const pressBeside = () => userEvent.click(find('.v-overlay__scrim')!, { position: { x: 5, y: 5 } })
  await open(PopupNames.PROFILE_POPUP)
  await seen('[name=typed]')
  await pressBeside()
  await expect.poll(opened).toEqual([])

  await open(PopupNames.PROFILE_POPUP)
  await seen('[name=typed]')
  document.body.insertAdjacentHTML('beforeend', '<div class="v-overlay__content" id="menu">entry</div>')
  find('#menu')!.style.cssText = 'position: fixed; top: 0; z-index: 9999'
  await userEvent.click(find('#menu')!)
  find('#menu')!.remove()
  expect(opened()).toEqual([PopupNames.PROFILE_POPUP])
  await userEvent.keyboard('{Escape}')
  await expect.poll(opened).toEqual([])
})

test('a press beside a popup closes only what lies on top, and does nothing to the page', async () => {
  const list =
    '<div id="list" class="v-menu v-overlay--active" style="position: fixed; z-index: 9999">Entry</div>'
  document.body.insertAdjacentHTML('beforeend', `<button id="book">Book</button>${list}`)
  onTestFinished(() => find('#book')!.remove())
  const read = vi.fn()
  find('#book')!.addEventListener('click', read)
  const close = vi.fn()
  const props = { hideOverlay: true, headerTitle: 'Menu', fullscreen: false, onPopupEvent: close }
  await mountForTest(Popup, { store, props })
  await seen('.popup-header')
  const closeList = () => find('#list')!.remove()
  document.addEventListener('mousedown', closeList, { once: true })
  await userEvent.click(find('#book')!)
  expect(close).not.toHaveBeenCalled()
  read.mockClear()
  await userEvent.click(find('#book')!)
  await expect.poll(() => close.mock.calls.length).toBe(1)
  expect(read).not.toHaveBeenCalled()
})

test('the double press that has opened a popup neither closes it nor takes the focus out of it', async () => {
  const close = vi.fn()
  await mountForTest(Popup, { store, props: { headerTitle: 'Daily goal', onPopupEvent: close } })
  await seen('.button-close')
  find('.button-close')!.focus()
  const press = (detail: number) =>
    ['mousedown', 'click'].map((type) => {
      const event = new MouseEvent(type, { detail, bubbles: true, cancelable: true })
      return find('.v-overlay__scrim')!.dispatchEvent(event)
    })
  expect(press(2)).toEqual([false, false])
  press(1)
  await expect.poll(() => close.mock.calls.length).toBe(1)
})

test('the second press on the cross of a popup does nothing to what lies below, and the next press counts', async () => {
  document.body.insertAdjacentHTML('beforeend', '<button id="below">Menu</button>')
  onTestFinished(() => find('#below')!.remove())
  const openMenu = vi.fn()
  find('#below')!.addEventListener('click', openMenu)
  await open(PopupNames.PROFILE_POPUP)
  await seen('.button-close')
  const press = (selector: string, detail: number) =>
    ['mousedown', 'click'].forEach((type) =>
      find(selector)!.dispatchEvent(new MouseEvent(type, { detail, bubbles: true, cancelable: true })),
    )
  press('.button-close', 1)
  await expect.poll(() => find('.button-close')).toBeNull()
  press('#below', 2)
  expect(openMenu).not.toHaveBeenCalled()
  press('#below', 1)
  expect(openMenu).toHaveBeenCalledOnce()
})

test('the focus returns to what has opened the menu from which a popup came', async () => {
  document.body.insertAdjacentHTML('beforeend', '<button id="opener">Menu</button>')
  onTestFinished(() => find('#opener')!.remove())
  find('#opener')!.focus()
  await open(PopupNames.PROFILE_POPUP)
  await seen('[name=typed]')
  find('[name=typed]')!.focus()
  await open(PopupNames.CONTACT_US_POPUP)
  await expect.poll(() => document.querySelectorAll('[name=typed]').length).toBe(2)
  await store.dispatch('ManagePopupStore/closePopup', { name: PopupNames.PROFILE_POPUP })
  await expect.poll(() => document.querySelectorAll('[name=typed]').length).toBe(1)
  await userEvent.keyboard('{Escape}')
  await expect.poll(() => document.activeElement).toBe(find('#opener'))
})

test('whoever comes back to a popup that had to wait goes on where he left it', async () => {
  await open(PopupNames.PROFILE_POPUP)
  await seen('[name=typed]')
  const button = buttonOf('Save')
  button.focus()
  await store.dispatch('ManagePopupStore/hidePopup', PopupNames.PROFILE_POPUP)
  await open(PopupNames.CONTACT_US_POPUP)
  await expect.poll(() => document.querySelectorAll('[name=typed]').length).toBe(2)
  await expect.poll(() => document.activeElement?.textContent).toContain('Save')
  await store.dispatch('ManagePopupStore/closeLastPopup')
  await expect.poll(() => document.activeElement).toBe(button)
})

test('a press beside a form does not close it, and Escape only as long as nothing was typed', async () => {
  await open(PopupNames.CONTACT_US_POPUP)
  await seen('[name=typed]')
  await userEvent.click(find('.v-overlay__scrim')!, { position: { x: 5, y: 5 } })
  expect(opened()).toEqual([PopupNames.CONTACT_US_POPUP])
  await userEvent.click(find('.popup-body [type=checkbox]')!)
  await userEvent.keyboard('{Escape}')
  await expect.poll(opened).toEqual([])

  await open(PopupNames.CONTACT_US_POPUP)
  await seen('[name=typed]')
  await userEvent.type(find('[name=typed]')!, 'my words{Escape}')
  expect(opened()).toEqual([PopupNames.CONTACT_US_POPUP])
})

test('a button whose work fails leaves the popup open with what was typed', async () => {
  save.mockRejectedValueOnce(new Error('no connection'))
  await open(PopupNames.PROFILE_POPUP)
  await seen('[name=typed]')
  await userEvent.fill(find('[name=typed]')!, 'my words')
  await userEvent.click(buttonOf('Save'))
  expect(save).toHaveBeenCalledOnce()
  expect(find('[name=typed]')).toHaveProperty('value', 'my words')
})

test('a toaster takes neither the focus nor the scrolling', async () => {
  document.body.insertAdjacentHTML('beforeend', '<input id="field">')
  find('#field')!.focus()
  await store.dispatch('ManagePopupStore/openToaster', { text: '<b>Saved</b><img src=x onerror=alert(1)>' })
  await seen('.toaster-popup:not(.hidden-toaster)')
  expect(document.activeElement).toBe(find('#field'))
  expect(document.documentElement.classList).not.toContain('overflow-y-hidden')
  expect(find('.toaster-text')?.innerHTML).not.toContain('onerror')
  find('#field')!.remove()
})

test('Escape closes a popup also while a message lies above it', async () => {
  await open(PopupNames.PROFILE_POPUP)
  await seen('[name=typed]')
  await store.dispatch('ManagePopupStore/openToaster', { text: 'Copied' })
  await seen('.toaster-popup:not(.hidden-toaster)')
  find('[name=typed]')!.focus()
  await userEvent.keyboard('{Escape}')
  await expect.poll(opened).toEqual([])
})

test('a message stays with its own button until it goes, and no other waits for one that lasts', async () => {
  const texts = () => [...document.querySelectorAll('.toaster-popup')].map((toaster) => toaster.textContent)
  const openToaster = (text: string, context = {}) =>
    store.dispatch('ManagePopupStore/openToaster', { text, ...context })
  await openToaster('Saved', { duration: 3000 })
  await openToaster('New version', { clickLabel: 'Reload', clickHandler: vi.fn(), persistent: true })
  await expect.poll(texts).toEqual(['Saved'])
  await expect.poll(texts).toEqual(['New versionReload'])

  await openToaster('Copied')
  await store.dispatch('ManagePopupStore/openErrorToaster', { text: 'Not saved', duration: 60_000 })
  await expect.poll(texts).toEqual(['Copied'])
  await expect.poll(texts, { timeout: 10_000 }).toEqual(['Not saved'])
  await userEvent.click(find('.toaster-close-button')!)
  await expect.poll(texts).toEqual(['New versionReload'])
})

test('the way back to a course lets other messages pass, and goes with the reader', async () => {
  const course = { url: 'https://courses.example/1', name: 'Tides '.repeat(33) }
  await store.dispatch('ManagePopupStore/openReturnToCourseToaster', course)
  await seen('.return-to-course-toaster')
  expect(find('.toaster-course-name')!.clientHeight).toBe(20)
  expect(find('.return-to-course-toaster a')).toMatchObject({ href: course.url, target: '_blank' })
  await store.dispatch('ManagePopupStore/openSuccessToaster', { text: 'Saved' })
  await store.dispatch('ManagePopupStore/openSuccessToaster', { text: 'Copied', duration: 60_000 })
  await seen('.toaster-popup')
  expect(find('.return-to-course-toaster')).toBeNull()
  await store.dispatch('ManagePopupStore/closeReturnToCourseToaster')
  expect(find('.toaster-popup')!.textContent).toBe('Saved')
  await expect.poll(() => find('.toaster-popup')?.textContent).toBe('Copied')
  await userEvent.click(find('.toaster-close-button')!)
  await expect.poll(() => find('.v-snackbar')).toBeNull()
})

test.each([
  ['the page', ['', '']],
  ['a popup below it', ['v-overlay-container', 'v-overlay__content']],
])('who has gone on to a field in %s stays in it when a popup closes', async (_, [outside, inside]) => {
  const fields = '<button id="opener">Open</button><input id="beside">'
  const below = `<div id="below" class="${outside}"><div class="${inside}">${fields}</div></div>`
  document.body.insertAdjacentHTML('beforeend', below)
  onTestFinished(() => find('#below')!.remove())
  find('#opener')!.focus()
  await open(PopupNames.PROFILE_POPUP)
  await seen('[name=typed]')
  find('#beside')!.focus()
  await store.dispatch('ManagePopupStore/closeAll')
  await expect.poll(() => find('[name=typed]')).toBeNull()
  expect(document.activeElement).toBe(find('#beside'))
})

test('a popup beside the page leaves scrolling and keys to the page, unless it fills the screen', async () => {
  document.body.insertAdjacentHTML('beforeend', '<input id="beside"><input id="next">')
  onTestFinished(() => document.querySelectorAll('#beside, #next').forEach((element) => element.remove()))
  const isPageLocked = () => document.documentElement.classList.contains('overflow-y-hidden')
  const settings = { nonModal: true, hideOverlay: true, headerTitle: 'Panel' }
  find('#beside')!.focus()
  const { unmount: close } = await mountForTest(Popup, { store, props: { ...settings, fullscreen: false } })
  await seen('.popup-header')
  expect(isPageLocked()).toBe(false)
  await userEvent.keyboard('{Tab}')
  expect(document.activeElement).toBe(find('#next'))
  close()
  await mountForTest(Popup, { store, props: { ...settings, fullscreen: true } })
  expect(isPageLocked()).toBe(true)
})

test('going back finds also the popup that a page shows by itself', async () => {
  await open(PopupNames.PROFILE_POPUP)
  await seen('[name=typed]')
  expect(pagePopups.isAnyOpen()).toBe(false)
  const close = vi.fn()
  await mountForTest(Popup, { store, props: { onPopupEvent: close } })
  pagePopups.closeLast()
  expect(close).toHaveBeenCalledOnce()
})

test('what a popup holds may reject without a reason; a handler of its own hears of it first', async () => {
  const heard = vi.fn(() => false)
  const reject = () => Promise.reject()
  const Failing = { render: () => h('button', { id: 'fail', onClick: reject }) }
  const Careful = { setup: () => (onErrorCaptured(heard), () => h(Failing)) }
  for (const content of [Careful, Failing]) {
    const { unmount: close } = await mountForTest(
      { render: () => h(Popup, null, { 'custom-content': () => h(content) }) },
      { store },
    )
    await seen('#fail')
    find('#fail')!.click()
    await Promise.resolve()
    close()
  }
  expect(heard).toHaveBeenCalledOnce()
})

test('the loader goes a second after the last finish, and a start in between keeps it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const isShown = async () => {
    await vi.advanceTimersByTimeAsync(0)
    return find('.loader-wrapper') !== null
  }
  await store.dispatch('ManagePopupStore/startLoader')
  await store.dispatch('ManagePopupStore/startLoader')
  await store.dispatch('ManagePopupStore/finishLoader')
  await vi.advanceTimersByTimeAsync(900)
  await store.dispatch('ManagePopupStore/startLoader')
  await vi.advanceTimersByTimeAsync(5000)
  expect(await isShown()).toBe(true)
  await store.dispatch('ManagePopupStore/finishLoader')
  await vi.advanceTimersByTimeAsync(1000)
  expect(await isShown()).toBe(false)
})

test('a popup whose code cannot be fetched says so, and opens at the next try', async () => {
  await open(PopupNames.CONNECT)
  await expect.poll(opened).toEqual([])
  await seen('.toaster-popup')
  await open(PopupNames.CONNECT)
  await seen('[name=typed]')
})

test('what the start has to say is kept until the page stands', async () => {
  unmount()
  collectEarlyToasters(store)
  await store.dispatch('ManagePopupStore/openErrorToaster', { text: 'Server unavailable' })
  ;({ unmount } = await mountForTest(PopupHost, { store }))
  await expect.poll(() => document.body.textContent).toContain('Server unavailable')
})

const staying = [
  'UserSegmentationPopup',
  'SupportPopup',
  'ConfirmationTaskPopup',
  'AccountDeletedSuccessPopup',
]
const names = [...staying, 'Connect', 'ConfirmPopup', 'AppMenuWrapper', 'ExtrasPopup'] as PopupName[]

test.each([
  ['another page takes along', '/about', staying],
  ['another page of the same kind takes along', '/book/owl', staying],
  ['another query leaves', '/book/fox?q=1', names],
  ['the address that a saved course gets leaves', '/course/2', names],
])('%s the popups of a page, but for those that lead on', async (_, address, left) => {
  const component = { render: () => null }
  router.addRoute({ path: '/book/:slug', name: 'book', component })
  router.addRoute({ path: '/course/:id?', name: 'course', component, meta: { handlesParams: true } })
  await router.push(address.startsWith('/course') ? '/course' : '/book/fox')
  for (const name of names) await store.dispatch('ManagePopupStore/openPopup', { name, shown: false })
  await router.push(address)
  expect(opened()).toEqual(left)
})
