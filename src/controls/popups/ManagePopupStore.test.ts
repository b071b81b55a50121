import { beforeEach, expect, test, vi } from 'vitest'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { PopupNames, type PopupName } from '@/core/constants/navigation/PopupNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/store'

const { CONFIRM_POPUP, CONNECT, PROFILE_POPUP, USER_SEGMENTATION_POPUP } = PopupNames

let store: RootStore

const open = (name: PopupName) => store.dispatch('ManagePopupStore/openPopup', { name })
const names = () => store.getters['ManagePopupStore/getOpenedPopups'].map(({ name }) => name)
const hidden = () => names().filter((name) => store.getters['ManagePopupStore/isPopupHidden'](name))

beforeEach(() => {
  store = createStoreForTest({
    ManagePopupStore,
    ContextStore: { getters: { getSharedErrorMessage: () => () => 'Send email not allowed' } },
  })
})

test('a popup opens once, and its first context stays until it is replaced whole', async () => {
  await store.dispatch('ManagePopupStore/openPopup', { name: CONFIRM_POPUP, popupContext: { title: 'One' } })
  await store.dispatch('ManagePopupStore/openPopup', { name: CONFIRM_POPUP, popupContext: { title: 'Two' } })
  expect(names()).toEqual([CONFIRM_POPUP])
  expect(store.getters['ManagePopupStore/getPopupContext'](CONFIRM_POPUP)).toEqual({ title: 'One' })

  const popupContext = { message: 'Three' }
  await store.dispatch('ManagePopupStore/updatePopupContext', { name: CONFIRM_POPUP, popupContext })
  expect(store.getters['ManagePopupStore/getPopupContext'](CONFIRM_POPUP)).toEqual(popupContext)
})

test('what opens behind the questions to a new user waits unseen, and comes back one by one', async () => {
  await open(USER_SEGMENTATION_POPUP)
  await open(CONNECT)
  await open(PROFILE_POPUP)
  // The way to another page waits for its answer.
  await open(CONFIRM_POPUP)
  expect(hidden()).toEqual([CONNECT, PROFILE_POPUP])

  await store.dispatch('ManagePopupStore/closePopup', { name: USER_SEGMENTATION_POPUP })
  expect(hidden()).toEqual([PROFILE_POPUP])

  await store.dispatch('ManagePopupStore/closeLastPopup')
  expect(names()).toEqual([CONNECT, PROFILE_POPUP])
  expect(hidden()).toEqual([])

  await store.dispatch('ManagePopupStore/closeAll')
  expect(names()).toEqual([])
})

test('only the refusal to send mail is told as such', async () => {
  const follow = vi.fn()
  store.subscribeAction({ before: follow })
  const answer = (text: string) => ({ data: { status: 'ERROR', text } })

  expect(await store.dispatch('ManagePopupStore/handleSendMailError', answer('No such user'))).toBe(false)
  expect(follow).toHaveBeenCalledTimes(1)
  expect(await store.dispatch('ManagePopupStore/handleSendMailError', answer('Send email not allowed'))).toBe(
    true,
  )
  expect(follow.mock.lastCall?.[0]).toMatchObject({ type: 'ManagePopupStore/openToaster' })
})
