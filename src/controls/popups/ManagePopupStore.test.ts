import { beforeEach, expect, test, vi } from 'vitest'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { PopupNames, type PopupName } from '@/core/constants/navigation/PopupNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/store'

const { CONFIRM_POPUP, CONNECT, PROFILE_POPUP, USER_SEGMENTATION_POPUP } = PopupNames

let store: RootStore

const open = (name: PopupName) => store.dispatch('ManagePopupStore/openPopup', { name })
const getNames = () => store.getters['ManagePopupStore/getOpenedPopups'].map(({ name }) => name)
const getHiddenNames = () =>
  getNames().filter((name) => store.getters['ManagePopupStore/isPopupHidden'](name))

beforeEach(() => {
  store = createStoreForTest({
    ManagePopupStore,
    ContextStore: { getters: { getSharedErrorMessage: () => () => 'Send email not allowed' } },
  })
})

test('opening an open popup again keeps its context, but `updatePopupContext` replaces the whole context', async () => {
  await store.dispatch('ManagePopupStore/openPopup', { name: CONFIRM_POPUP, popupContext: { title: 'One' } })
  await store.dispatch('ManagePopupStore/openPopup', { name: CONFIRM_POPUP, popupContext: { title: 'Two' } })
  expect(getNames()).toEqual([CONFIRM_POPUP])
  expect(store.getters['ManagePopupStore/getPopupContext'](CONFIRM_POPUP)).toEqual({ title: 'One' })

  const popupContext = { message: 'Three' }
  await store.dispatch('ManagePopupStore/updatePopupContext', { name: CONFIRM_POPUP, popupContext })
  expect(store.getters['ManagePopupStore/getPopupContext'](CONFIRM_POPUP)).toEqual(popupContext)
})

test('popups that open while a new user answers questions stay hidden, and appear one by one afterwards', async () => {
  await open(USER_SEGMENTATION_POPUP)
  await open(CONNECT)
  await open(PROFILE_POPUP)
  // This one is never hidden, because navigation can be waiting for its answer.
  await open(CONFIRM_POPUP)
  expect(getHiddenNames()).toEqual([CONNECT, PROFILE_POPUP])

  await store.dispatch('ManagePopupStore/closePopup', { name: USER_SEGMENTATION_POPUP })
  expect(getHiddenNames()).toEqual([PROFILE_POPUP])

  await store.dispatch('ManagePopupStore/closeLastPopup')
  expect(getNames()).toEqual([CONNECT, PROFILE_POPUP])
  expect(getHiddenNames()).toEqual([])

  await store.dispatch('ManagePopupStore/closeAll')
  expect(getNames()).toEqual([])
})

test('`handleSendMailError` shows a toaster only if the server refused to send the email', async () => {
  const onAction = vi.fn()
  store.subscribeAction({ before: onAction })
  const createResponse = (text: string) => ({ data: { status: 'ERROR', text } })

  expect(await store.dispatch('ManagePopupStore/handleSendMailError', createResponse('No such user'))).toBe(
    false,
  )
  expect(onAction).toHaveBeenCalledTimes(1)
  expect(
    await store.dispatch('ManagePopupStore/handleSendMailError', createResponse('Send email not allowed')),
  ).toBe(true)
  expect(onAction.mock.lastCall?.[0]).toMatchObject({ type: 'ManagePopupStore/openToaster' })
})
