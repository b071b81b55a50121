import { decodeUrlText } from '@/core/utilities/decodeUrlText'
import { isRegisteredUserId } from '../sessions/findAccount'
import type { SampleState } from '../state/SampleState'

/** Links of today name no guest; nobody needs the name in older ones. */
export const removeGuestId = (state: SampleState, address: string): string =>
  address.replace(/(?<=[?&])uid=([^&#]*)&?/g, (parameter, id: string) =>
    isRegisteredUserId(state, decodeUrlText(id)) ? parameter : '',
  )
