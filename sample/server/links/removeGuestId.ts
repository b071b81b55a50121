import { decodeUrlText } from '@/core/utilities/decodeUrlText'
import { isRegisteredUserId } from '../sessions/findAccount'
import type { SampleState } from '../state/SampleState'

/**
 * Removes the parameter `uid` from a URL if it is the id of a guest, because anyone who has that id can open the
 * guest's session. Older versions of the application have put it into links.
 */
export const removeGuestId = (state: SampleState, url: string): string =>
  url.replace(/(?<=[?&])uid=([^&#]*)&?/g, (parameter, id: string) =>
    isRegisteredUserId(state, decodeUrlText(id)) ? parameter : '',
  )
