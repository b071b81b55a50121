import { decodeUrlText } from '@/core/utilities/decodeUrlText'
import { isPublicId } from '../sessions/findAccount'
import type { SampleState } from '../state/SampleState'

/** Links of today name no guest; nobody needs the name in older ones. */
export const hideGuest = (state: SampleState, address: string): string =>
  address.replace(/(?<=[?&])uid=([^&#]*)&?/g, (parameter, id: string) =>
    isPublicId(state, decodeUrlText(id)) ? parameter : '',
  )
