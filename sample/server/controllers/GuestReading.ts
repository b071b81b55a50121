import { type Controller, createRefusal, requireSession } from '../rest/Controller'
import { parsers } from '../rest/parsers'

/** How much guests read: they have no documents here. */
export const GuestReading: Controller = {
  path: 'rest/guestReading',
  actions: {
    'POST saveGuestReadingData': requireSession(({ user, data }, { state }) => {
      if (data.userId !== user.id) return createRefusal('These totals belong to somebody else.')
      const [booksCompleted = 0, readWords = 0] = [data.booksCompleted, data.readWords].map(parsers.number)
      state.guestReadings = state.guestReadings.filter(({ userId }) => userId !== user.id)
      state.guestReadings.push({ userId: user.id, booksCompleted, readWords })
      return {}
    }),
  },
}
