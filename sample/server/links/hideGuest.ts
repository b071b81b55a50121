import { decodeUrlText } from '@/core/utilities/decodeUrlText'
import { findAccount } from '../sessions/findAccount'
import type { SampleState } from '../state/SampleState'

/** The id of a guest opens his session. Links of today name him no more; nobody needs the name in older ones. */
export const hideGuest = (state: SampleState, address: string): string =>
  address.replace(/(?<=[?&])uid=([^&#]*)&?/g, (parameter, id: string) =>
    findAccount(state, decodeUrlText(id))?.active === 'Approved' ? parameter : '',
  )
