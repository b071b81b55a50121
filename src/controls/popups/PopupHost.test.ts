import { userEvent } from 'vitest/browser'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { defineComponent, h, onErrorCaptured, type FunctionalComponent } from 'vue'
import type { Router } from 'vue-router'
import ConfirmPopup from '@/controls/popups/ConfirmPopup.vue'
import { askToConfirm } from '@/controls/popups/confirmTasks'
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
          { 'additional-block': () => [h('input', { name: 'text' }), h('input', { type: 'checkbox' })] },
        )
    },
  })
const ProfilePopup = createForm(PopupNames.PROFILE_POPUP)
const ContactUsPopup = createForm(PopupNames.CONTACT_US_POPUP, true)

let store: RootStore
let unmount: () => void
let router: Router

const open = (name: PopupName) => store.dispatch('ManagePopupStore/openPopup', { name })
const getOpenedNames = () => store.getters['ManagePopupStore/getOpenedPopups'].map(({ name }) => name)
const find = (selector: string) => document.querySelector<HTMLElement>(selector)
const waitForElement = (selector: string) => expect.poll(() => find(selector)).not.toBeNull()
const findButton = (label: string) =>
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

test('when the user confirms a removal, it starts, the popup closes, and the scroll position stays', async () => {
  document.body.insertAdjacentHTML('beforeend', '<div id="long" style="height: 5000px"></div>')
  scrollTo(0, 1200)
  const data = { compilationId: 'c1', paraId: 'para_2' }
  await store.dispatch('ManagePopupStore/openPopup', {
    name: PopupNames.CONFIRM_POPUP,
    popupContext: { type: 'Section', data },
  })
  await waitForElement('.confirm-popup .content-title')
  expect(find('.confirm-popup')?.innerText).toContain('You will not be able to undo it')
  expect(document.documentElement.classList).toContain('overflow-y-hidden')
  expect(scrollY).toBe(1200)

  await userEvent.click(findButton('Ok'))
  expect(removeSelection).toHaveBeenCalledExactlyOnceWith(expect.anything(), data)
  expect(getOpenedNames()).toEqual([])
  await expect.poll(() => document.documentElement.classList.contains('overflow-y-hidden')).toBe(false)
  expect(scrollY).toBe(1200)
  find('#long')?.remove()
})

test.each([
  ['Ok', true],
  ['Cancel', false],
])('a click on "%s" answers a question with %s', async (label, expected) => {
  const answer = askToConfirm(store)
  await waitForElement('.confirm-popup .content-title')
  await userEvent.click(findButton(label))
  expect(await answer).toBe(expected)
})

test('a popup has no header and no footer if their slots are empty', async () => {
  const component: FunctionalComponent = () =>
    h(Popup, {}, { 'custom-header': () => [], 'custom-footer': () => [] })
  setPopupTable({ ProfilePopup: { load: async () => ({ default: component }) } })
  await open(PopupNames.PROFILE_POPUP)
  await waitForElement('.popup-content')
  expect(find('.popup-header, .popup-footer')).toBeNull()
})

test('a popup closes when the user confirms, if its "confirm" event contains its name', async () => {
  const confirmation = { name: PopupNames.PROFILE_POPUP, type: 'Section', data: {} }
  const component: FunctionalComponent = (_props, { emit }) =>
    h('button', { onClick: () => emit('popupEvent', { type: 'confirm', data: confirmation }) }, 'Confirm')
  setPopupTable({ ProfilePopup: { load: async () => ({ default: component }) } })
  await open(PopupNames.PROFILE_POPUP)
  await expect.poll(() => findButton('Confirm')).toBeDefined()
  findButton('Confirm').click()
  expect(getOpenedNames()).toEqual([])
  expect(removeSelection).toHaveBeenCalledTimes(1)
})

test('the loader is shown while a popup loads slowly', async () => {
  const code = Promise.withResolvers<{ default: typeof ProfilePopup }>()
  setPopupTable({
    LoadingView: { load: async () => ({ default: LoadingView }) },
    ProfilePopup: { load: () => code.promise },
  })
  await open(PopupNames.PROFILE_POPUP)
  await waitForElement('.loader-wrapper')
  code.resolve({ default: ProfilePopup })
  await waitForElement('[name=text]')
  await expect.poll(() => find('.loader-wrapper')).toBeNull()
})

test('Escape and a click outside close a popup, but a click in a menu above it does not', async () => {
  const clickOutside = () => userEvent.click(find('.v-overlay__scrim')!, { position: { x: 5, y: 5 } })
  await open(PopupNames.PROFILE_POPUP)
  await waitForElement('[name=text]')
  await clickOutside()
  await expect.poll(getOpenedNames).toEqual([])

  await open(PopupNames.PROFILE_POPUP)
  await waitForElement('[name=text]')
  document.body.insertAdjacentHTML('beforeend', '<div class="v-overlay__content" id="menu">entry</div>')
  find('#menu')!.style.cssText = 'position: fixed; top: 0; z-index: 9999'
  await userEvent.click(find('#menu')!)
  find('#menu')!.remove()
  expect(getOpenedNames()).toEqual([PopupNames.PROFILE_POPUP])
  await userEvent.keyboard('{Escape}')
  await expect.poll(getOpenedNames).toEqual([])
})

test('a click outside closes only the topmost layer, and does not activate the element below', async () => {
  const list =
    '<div id="list" class="v-menu v-overlay--active" style="position: fixed; z-index: 9999">Entry</div>'
  document.body.insertAdjacentHTML('beforeend', `<button id="book">Book</button>${list}`)
  onTestFinished(() => find('#book')!.remove())
  const onBookClick = vi.fn()
  find('#book')!.addEventListener('click', onBookClick)
  const close = vi.fn()
  const props = { hideOverlay: true, headerTitle: 'Menu', fullscreen: false, onPopupEvent: close }
  await mountForTest(Popup, { store, props })
  await waitForElement('.popup-header')
  const closeList = () => find('#list')!.remove()
  document.addEventListener('mousedown', closeList, { once: true })
  await userEvent.click(find('#book')!)
  expect(close).not.toHaveBeenCalled()
  onBookClick.mockClear()
  await userEvent.click(find('#book')!)
  await expect.poll(() => close.mock.calls.length).toBe(1)
  expect(onBookClick).not.toHaveBeenCalled()
})

test('the double click that opened a popup neither closes it nor removes its focus', async () => {
  const close = vi.fn()
  await mountForTest(Popup, { store, props: { headerTitle: 'Daily goal', onPopupEvent: close } })
  await waitForElement('.button-close')
  find('.button-close')!.focus()
  const dispatchClick = (detail: number) =>
    ['mousedown', 'click'].map((type) => {
      const event = new MouseEvent(type, { detail, bubbles: true, cancelable: true })
      return find('.v-overlay__scrim')!.dispatchEvent(event)
    })
  expect(dispatchClick(2)).toEqual([false, false])
  dispatchClick(1)
  await expect.poll(() => close.mock.calls.length).toBe(1)
})

test('a double click on the close button does not activate the button below the popup, but the next click does', async () => {
  document.body.insertAdjacentHTML('beforeend', '<button id="below">Menu</button>')
  onTestFinished(() => find('#below')!.remove())
  const onMenuClick = vi.fn()
  find('#below')!.addEventListener('click', onMenuClick)
  await open(PopupNames.PROFILE_POPUP)
  await waitForElement('.button-close')
  const dispatchClick = (selector: string, detail: number) =>
    ['mousedown', 'click'].forEach((type) =>
      find(selector)!.dispatchEvent(new MouseEvent(type, { detail, bubbles: true, cancelable: true })),
    )
  dispatchClick('.button-close', 1)
  await expect.poll(() => find('.button-close')).toBeNull()
  dispatchClick('#below', 2)
  expect(onMenuClick).not.toHaveBeenCalled()
  dispatchClick('#below', 1)
  expect(onMenuClick).toHaveBeenCalledOnce()
})

test("after closing a popup that was opened from a menu, the focus returns to the menu's button", async () => {
  document.body.insertAdjacentHTML('beforeend', '<button id="opener">Menu</button>')
  onTestFinished(() => find('#opener')!.remove())
  find('#opener')!.focus()
  await open(PopupNames.PROFILE_POPUP)
  await waitForElement('[name=text]')
  find('[name=text]')!.focus()
  await open(PopupNames.CONTACT_US_POPUP)
  await expect.poll(() => document.querySelectorAll('[name=text]').length).toBe(2)
  await store.dispatch('ManagePopupStore/closePopup', { name: PopupNames.PROFILE_POPUP })
  await expect.poll(() => document.querySelectorAll('[name=text]').length).toBe(1)
  await userEvent.keyboard('{Escape}')
  await expect.poll(() => document.activeElement).toBe(find('#opener'))
})

test('a popup that was hidden by another one gets its focus back', async () => {
  await open(PopupNames.PROFILE_POPUP)
  await waitForElement('[name=text]')
  const button = findButton('Save')
  button.focus()
  await store.dispatch('ManagePopupStore/hidePopup', PopupNames.PROFILE_POPUP)
  await open(PopupNames.CONTACT_US_POPUP)
  await expect.poll(() => document.querySelectorAll('[name=text]').length).toBe(2)
  await expect.poll(() => document.activeElement?.textContent).toContain('Save')
  await store.dispatch('ManagePopupStore/closeLastPopup')
  await expect.poll(() => document.activeElement).toBe(button)
})

test('a persistent popup ignores clicks outside, and after the user has entered text also Escape', async () => {
  await open(PopupNames.CONTACT_US_POPUP)
  await waitForElement('[name=text]')
  await userEvent.click(find('.v-overlay__scrim')!, { position: { x: 5, y: 5 } })
  expect(getOpenedNames()).toEqual([PopupNames.CONTACT_US_POPUP])
  await userEvent.click(find('.popup-body [type=checkbox]')!)
  await userEvent.keyboard('{Escape}')
  await expect.poll(getOpenedNames).toEqual([])

  await open(PopupNames.CONTACT_US_POPUP)
  await waitForElement('[name=text]')
  await userEvent.type(find('[name=text]')!, 'my words{Escape}')
  expect(getOpenedNames()).toEqual([PopupNames.CONTACT_US_POPUP])
})

test('if the handler of a button fails, the popup stays open with the entered text', async () => {
  save.mockRejectedValueOnce(new Error('no connection'))
  await open(PopupNames.PROFILE_POPUP)
  await waitForElement('[name=text]')
  await userEvent.fill(find('[name=text]')!, 'my words')
  await userEvent.click(findButton('Save'))
  expect(save).toHaveBeenCalledOnce()
  expect(find('[name=text]')).toHaveProperty('value', 'my words')
})

test('a toaster neither takes the focus nor prevents scrolling, and its markup is sanitized', async () => {
  document.body.insertAdjacentHTML('beforeend', '<input id="field">')
  find('#field')!.focus()
  await store.dispatch('ManagePopupStore/openToaster', { text: '<b>Saved</b><img src=x onerror=alert(1)>' })
  await waitForElement('.toaster-popup:not(.hidden-toaster)')
  expect(document.activeElement).toBe(find('#field'))
  expect(document.documentElement.classList).not.toContain('overflow-y-hidden')
  expect(find('.toaster-text')?.innerHTML).not.toContain('onerror')
  find('#field')!.remove()
})

test('Escape closes a popup even if a toaster is shown above it', async () => {
  await open(PopupNames.PROFILE_POPUP)
  await waitForElement('[name=text]')
  await store.dispatch('ManagePopupStore/openToaster', { text: 'Copied' })
  await waitForElement('.toaster-popup:not(.hidden-toaster)')
  find('[name=text]')!.focus()
  await userEvent.keyboard('{Escape}')
  await expect.poll(getOpenedNames).toEqual([])
})

test('toasters are shown one after another, and a persistent one waits until the others are gone', async () => {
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

test('the return-to-course toaster waits for the others, and `closeReturnToCourseToaster` removes it', async () => {
  const course = { url: 'https://courses.example/1', name: 'Tides '.repeat(33) }
  await store.dispatch('ManagePopupStore/openReturnToCourseToaster', course)
  await waitForElement('.return-to-course-toaster')
  expect(find('.toaster-course-name')!.clientHeight).toBe(20)
  expect(find('.return-to-course-toaster a')).toMatchObject({ href: course.url, target: '_blank' })
  await store.dispatch('ManagePopupStore/openSuccessToaster', { text: 'Saved' })
  await store.dispatch('ManagePopupStore/openSuccessToaster', { text: 'Copied', duration: 60_000 })
  await waitForElement('.toaster-popup')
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
])(
  'if the user has moved the focus to %s, it stays there when the popup closes',
  async (_title, [outside, inside]) => {
    const fields = '<button id="opener">Open</button><input id="other">'
    const below = `<div id="below" class="${outside}"><div class="${inside}">${fields}</div></div>`
    document.body.insertAdjacentHTML('beforeend', below)
    onTestFinished(() => find('#below')!.remove())
    find('#opener')!.focus()
    await open(PopupNames.PROFILE_POPUP)
    await waitForElement('[name=text]')
    find('#other')!.focus()
    await store.dispatch('ManagePopupStore/closeAll')
    await expect.poll(() => find('[name=text]')).toBeNull()
    expect(document.activeElement).toBe(find('#other'))
  },
)

test('the page stays usable next to a non-modal popup, unless the popup fills the screen', async () => {
  document.body.insertAdjacentHTML('beforeend', '<input id="other"><input id="next">')
  onTestFinished(() => document.querySelectorAll('#other, #next').forEach((element) => element.remove()))
  const isPageLocked = () => document.documentElement.classList.contains('overflow-y-hidden')
  const settings = { nonModal: true, hideOverlay: true, headerTitle: 'Panel' }
  find('#other')!.focus()
  const { unmount: close } = await mountForTest(Popup, { store, props: { ...settings, fullscreen: false } })
  await waitForElement('.popup-header')
  expect(isPageLocked()).toBe(false)
  await userEvent.keyboard('{Tab}')
  expect(document.activeElement).toBe(find('#next'))
  close()
  await mountForTest(Popup, { store, props: { ...settings, fullscreen: true } })
  expect(isPageLocked()).toBe(true)
})

test('going back closes a popup that is not in the store', async () => {
  await open(PopupNames.PROFILE_POPUP)
  await waitForElement('[name=text]')
  expect(pagePopups.isAnyOpen()).toBe(false)
  const close = vi.fn()
  await mountForTest(Popup, { store, props: { onPopupEvent: close } })
  pagePopups.closeLast()
  expect(close).toHaveBeenCalledOnce()
})

test('a popup catches rejections without a reason, unless its content has already caught them', async () => {
  const onError = vi.fn(() => false)
  const rejectWithoutReason = () => Promise.reject()
  const FailingContent = { render: () => h('button', { id: 'fail', onClick: rejectWithoutReason }) }
  const HandlingContent = { setup: () => (onErrorCaptured(onError), () => h(FailingContent)) }
  for (const content of [HandlingContent, FailingContent]) {
    const { unmount: close } = await mountForTest(
      { render: () => h(Popup, null, { 'custom-content': () => h(content) }) },
      { store },
    )
    await waitForElement('#fail')
    find('#fail')!.click()
    await Promise.resolve()
    close()
  }
  expect(onError).toHaveBeenCalledOnce()
})

test('the loader disappears a second after `finishLoader`, unless it starts again', async () => {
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

test('if a popup fails to load, a toaster is shown, and the next attempt opens it', async () => {
  await open(PopupNames.CONNECT)
  await expect.poll(getOpenedNames).toEqual([])
  await waitForElement('.toaster-popup')
  await open(PopupNames.CONNECT)
  await waitForElement('[name=text]')
})

test('toasters that were requested before `PopupHost` existed are shown later', async () => {
  unmount()
  collectEarlyToasters(store)
  await store.dispatch('ManagePopupStore/openErrorToaster', { text: 'Server unavailable' })
  ;({ unmount } = await mountForTest(PopupHost, { store }))
  await expect.poll(() => document.body.textContent).toContain('Server unavailable')
})

/** These stay open on every page. */
const popupsToKeep = [
  'UserSegmentationPopup',
  'SupportPopup',
  'ConfirmationTaskPopup',
  'AccountDeletedSuccessPopup',
]
const openNames = [...popupsToKeep, 'Connect', 'ConfirmPopup', 'AppMenuWrapper', 'ExtrasPopup'] as PopupName[]

test.each([
  ['another page', '/about', popupsToKeep],
  ['another book', '/book/owl', popupsToKeep],
  ['the same book, with a query', '/book/fox?q=1', openNames],
  ['the same page, which handles the new parameter itself', '/course/2', openNames],
])(
  'popups close only when another page or book opens, and some stay open even then (new URL: %s)',
  async (_title, path, expected) => {
    const component = { render: () => null }
    router.addRoute({ path: '/book/:slug', name: 'book', component })
    router.addRoute({ path: '/course/:id?', name: 'course', component, meta: { handlesParams: true } })
    await router.push(path.startsWith('/course') ? '/course' : '/book/fox')
    for (const name of openNames) await store.dispatch('ManagePopupStore/openPopup', { name, shown: false })
    await router.push(path)
    expect(getOpenedNames()).toEqual(expected)
  },
)
